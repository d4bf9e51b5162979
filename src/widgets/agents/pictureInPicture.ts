import { APP_WINDOW_DEFAULT_SIZE, type AppWindowInput, appWindowId } from "./appWindowsStore";

/** Not every browser has it. */
interface DocumentPictureInPicture {
  requestWindow(size: { width: number; height: number }): Promise<Window>;
}

const windows = new Map<string, Window>();

const find = (id: string) => {
  const known = windows.get(id);
  return known && !known.closed ? known : null;
};

export const agentPipBody = (id: string): HTMLElement | null => find(id)?.document.body ?? null;

export function focusAgentPip(id: string): boolean {
  const known = find(id);
  known?.focus();
  return known !== null;
}

/** Opens an empty window that stays in front of all others. False where there are none. */
export async function openAgentPictureInPicture(
  input: AppWindowInput,
  onClosed: (id: string) => void,
): Promise<boolean> {
  const id = appWindowId(input);
  if (focusAgentPip(id)) return true;
  const { documentPictureInPicture } = window as { documentPictureInPicture?: DocumentPictureInPicture };
  if (!documentPictureInPicture) return false;
  try {
    const opened = await documentPictureInPicture.requestWindow(APP_WINDOW_DEFAULT_SIZE);
    dress(opened.document, input.name);
    opened.addEventListener("pagehide", () => {
      windows.delete(id);
      onClosed(id);
    });
    windows.set(id, opened);
    return true;
  } catch {
    return false;
  }
}

/** The look of this page. */
function dress(page: Document, title: string): void {
  page.title = title;
  page.documentElement.className = document.documentElement.className;
  // By their rules, not their files: nothing has to be loaded, and nothing shows bare first.
  const style = page.head.appendChild(page.createElement("style"));
  style.textContent = [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .map(({ cssText }) => cssText)
    .join("\n");
  for (const element of [page.documentElement, page.body]) element.style.height = "100%";
  page.body.style.margin = "0";
}
