import { translate } from "@/shared/lib/i18n/translate";
import { isInlinePicture, isRemote, linkTarget, remotePictureAddress } from "./letterAddress";
import { letterPage } from "./letterPage";
import { cleanStyles } from "./letterStyles";

/**
 * With everything inside them. Drawings and formulas are read by rules of their own, which have hidden links from many
 * a cleaner.
 */
const REMOVED_ELEMENTS =
  "script, noscript, iframe, frame, frameset, object, embed, applet, link, meta, base, form, input, button, select, textarea, audio, video, source, track, template, svg, math";

/** The name of a picture would hide what the page itself calls so, such as its body. */
const REMOVED_ATTRIBUTES =
  /^(?:on.*|srcset|ping|action|formaction|poster|data|codebase|manifest|xlink:href|download|name)$/i;

const ANSWERED_LETTER = 'blockquote[type="cite" i], .gmail_quote, .yahoo_quoted';

export interface CleanLetter {
  document: string;
  /** How often it refers to other hosts. */
  remoteResources: number;
}

/** Makes a whole page of what a stranger has written. It runs nothing, and asks other hosts only for shown pictures. */
export function sanitizeLetter(html: string, showsPictures: boolean): CleanLetter {
  const page = new DOMParser().parseFromString(html, "text/html");
  let remoteResources = 0;
  const clean = (styles: string) => {
    const { css, remote } = cleanStyles(styles, showsPictures);
    remoteResources += remote;
    return css;
  };

  for (const element of page.querySelectorAll(REMOVED_ELEMENTS)) element.remove();
  // A page of frames had nothing else.
  if (!page.querySelector("body")) page.documentElement.append(page.createElement("body"));
  for (const element of page.querySelectorAll("*")) {
    for (const { name } of [...element.attributes]) {
      if (REMOVED_ATTRIBUTES.test(name) && !(name === "name" && element.matches("a, map"))) {
        element.removeAttribute(name);
      }
    }
    cleanLink(element);
    for (const name of ["src", "background"]) {
      const address = element.getAttribute(name);
      if (address === null) continue;
      const isPicture = name === "background" || element.matches("img");
      if (isPicture && isRemote(address)) remoteResources += 1;
      const shown = isPicture ? pictureAddress(address, showsPictures) : null;
      if (shown) element.setAttribute(name, shown);
      else element.removeAttribute(name);
      if (!shown && element.matches("img") && isRemote(address))
        element.setAttribute(name, drawHeld(element));
    }
    const styles = element.getAttribute("style");
    if (styles !== null) element.setAttribute("style", clean(styles));
  }
  const sheets = [...page.querySelectorAll("style")].map((sheet) => {
    sheet.remove();
    // The end of the element could be written so that only its escapes were hiding it.
    sheet.textContent = clean(sheet.textContent ?? "").replaceAll("</", "<\\/");
    return sheet.outerHTML;
  });
  foldAnswered(page);
  return { document: letterPage(sheets.join(""), page.body.innerHTML, showsPictures), remoteResources };
}

function cleanLink(element: Element): void {
  const address = element.getAttribute("href");
  if (address === null) return;
  const target = linkTarget(address);
  element.removeAttribute("target");
  if (target === null || (target === "outside" && !element.matches("a, area"))) {
    element.removeAttribute("href");
  } else if (target === "outside") {
    element.setAttribute("target", "_blank");
    element.setAttribute("rel", "noopener noreferrer nofollow");
    // The link's words may name another place.
    element.setAttribute("title", address.trim());
  }
}

function pictureAddress(address: string, showsPictures: boolean): string | null {
  if (isRemote(address)) return showsPictures ? remotePictureAddress(address) : null;
  return isInlinePicture(address) ? address : null;
}

/** Stands for a picture that isn't loaded: of its size, with its words in the middle. */
function drawHeld(picture: Element): string {
  const caption = (picture.getAttribute("alt") ?? "")
    .slice(0, 100)
    .replace(/\p{C}/gu, "")
    .replace(/[<&]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  // With a size of its own it would be stretched to the one that the letter gives it.
  const size = picture.matches("[width], [height], [style]") ? ["100%", "100%"] : [200, 44];
  return `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${size[0]}" height="${size[1]}">` +
      '<rect width="100%" height="100%" rx="4" fill="#f3f6f8" stroke="#c3ced4" stroke-width="2" stroke-dasharray="4 3"/>' +
      `<text x="50%" y="50%" dy=".35em" text-anchor="middle" font-family="system-ui, sans-serif" font-size="12" fill="#5b6a73">${caption}</text></svg>`,
  )}`;
}

/** The letters that this one answers, unless it says nothing else or goes on below them. */
function foldAnswered(page: Document): void {
  const { body } = page;
  let answered = [...body.querySelectorAll(ANSWERED_LETTER)].at(-1);
  for (let outer = answered; outer; outer = outer.parentElement?.closest(ANSWERED_LETTER) ?? undefined) {
    answered = outer;
  }
  if (!answered) return;
  const before = page.createRange();
  before.setStart(body, 0);
  before.setEndBefore(answered);
  const after = page.createRange();
  after.setStartAfter(answered);
  after.setEnd(body, body.childNodes.length);
  if (!before.toString().trim() || after.toString().trim()) return;

  const fold = page.createElement("details");
  const label = page.createElement("summary");
  label.textContent = translate("Предыдущие письма");
  fold.dataset.answered = "";
  answered.replaceWith(fold);
  fold.append(label, answered);
}
