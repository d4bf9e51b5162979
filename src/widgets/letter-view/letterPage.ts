/** Whatever the client's theme: letters are written for white paper. */
const BASE_STYLE = `
html { background: #fff; color: #1f2a31; scrollbar-width: thin }
body { padding: 2px; font: 14px/1.5 system-ui, -apple-system, "Segoe UI", Roboto, sans-serif; overflow-wrap: anywhere }
body > p:first-child { margin-top: 0 }
body > p:last-child { margin-bottom: 0 }
img, table { max-width: 100% }
img { height: auto }
pre { white-space: pre-wrap }
a { color: #0b6b8f }
blockquote { margin: 8px 0; padding-left: 12px; border-left: 2px solid #d5dde1; color: #5b6a73 }
details[data-answered] > summary { width: fit-content; color: #0b6b8f; font-size: 13px; cursor: pointer }
`;

/** The frame follows the height of the body, so nothing here may follow that of the frame. */
const ROOT_STYLE =
  "height:auto!important;min-height:0!important;overflow-x:auto!important;overflow-y:hidden!important";
const BODY_STYLE =
  "display:flow-root!important;position:relative!important;height:auto!important;min-height:0!important;max-height:none!important;margin:0!important";

const contentPolicy = (showsPictures: boolean) =>
  [
    "default-src 'none'",
    `img-src data:${showsPictures ? " https:" : ""}`,
    "style-src 'unsafe-inline'",
    "font-src data:",
    "form-action 'none'",
    "base-uri 'none'",
  ].join("; ");

/** `sheets` and `body` are clean already; the policy holds where the cleaning has missed something. */
export const letterPage = (sheets: string, body: string, showsPictures: boolean): string =>
  // Without a base of its own a link to "#place" leads to the client. The policy forbids every later one.
  `<!doctype html><html style="${ROOT_STYLE}"><head><meta charset="utf-8"><base href="about:srcdoc">` +
  `<meta http-equiv="Content-Security-Policy" content="${contentPolicy(showsPictures)}">` +
  `<meta name="referrer" content="no-referrer"><style>${BASE_STYLE}</style>${sheets}</head>` +
  `<body style="${BODY_STYLE}">${body}</body></html>`;
