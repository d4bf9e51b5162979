export interface Section {
  /** "audio", "video", or "application" for data. */
  kind: string;
  mid: string;
  /** The browser's own id of what it sends here. */
  trackId: string;
  direction: string;
}

/** What a browser offers to send and to receive, and how it numbers the extensions of its packets. */
export interface Offer {
  sdp: string;
  sections: Section[];
  extensions: Map<string, number>;
}

const splitSections = (sdp: string) => sdp.split(/^(?=m=)/m);

/** Firefox names no port for what shares that of another section, and the library would take it for refused. */
const givePort = (section: string) =>
  section.includes("a=bundle-only") ? section.replace(/^(m=\S+) 0 /, "$1 9 ") : section;

export function readOffer(text: string): Offer {
  // Without these lines the browser sends each picture in one size, the smallest, and not in three.
  const oneSize = text.replace(/^a=(rid|simulcast):.*\r\n/gm, "");
  const sdp = splitSections(oneSize).map(givePort).join("");
  const sections = splitSections(sdp)
    .slice(1)
    .map((section) => {
      const find = (pattern: RegExp) => pattern.exec(section)?.[1] ?? "";
      return {
        kind: find(/^m=(\w+)/),
        mid: find(/^a=mid:(\S+)/m),
        trackId: find(/^a=msid:\S+ (\S+)/m),
        direction: find(/^a=(sendonly|recvonly|sendrecv|inactive)/m),
      };
    });
  const extensions = [...sdp.matchAll(/^a=extmap:(\d+)\S* (\S+)/gm)].map(
    ([, number, name]) => [name ?? "", Number(number)] as const,
  );
  return { sdp, sections, extensions: new Map(extensions) };
}
