import { showAttacks } from "./attacks.js";

const kept = findStorage();

const main = document.querySelector("main");
const address = new URL(location.href);

/** Browsers keep nothing for a frame of another site, such as "localhost" below "127.0.0.1". */
function findStorage() {
  try {
    return sessionStorage;
  } catch {
    return { getItem: () => null, setItem() {} };
  }
}

function keep(name, value) {
  if (value) kept.setItem(name, value);
  return value || kept.getItem(name);
}

/** Pages that this one has led to know the host only from before. */
function findHost() {
  const from = document.referrer && new URL(document.referrer).origin;
  return keep("host", from === location.origin ? null : from);
}
const host = parent === window ? null : findHost();

/** Tells the messenger around this page something. */
function post(type, fields = {}) {
  if (host) parent.postMessage({ source: "qlo-app", type, ...fields }, host);
}

/** What the messenger has added to the address is kept here, so that links to this page don't carry it. */
function take(name) {
  const value = address.searchParams.get(name);
  address.searchParams.delete(name);
  return keep(name, value);
}

/** The session that the token buys takes its place, and outlives it. */
async function greet(token) {
  const answer = await fetch("/sample-app/session", {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ token }),
  });
  if (!answer.ok) {
    document.querySelector("h1").textContent = "Здравствуйте, гость!";
    return;
  }
  const { session, viewer, app } = await answer.json();
  keep("token", session);
  document.title = app;
  document.querySelector("h1").textContent = `Здравствуйте, ${viewer.name}!`;
  document.getElementById("about").textContent = `«${app}», права ${viewer.role}.`;
}

function tellPlace() {
  const path = location.pathname + location.search + location.hash;
  document.getElementById("place").textContent = path;
  post("qlo:location", { path });
}

function open(path) {
  history.pushState(null, "", path);
  tellPlace();
}

function add(name, fields = {}, parentNode = main) {
  const element = Object.assign(document.createElement(name), fields);
  parentNode.append(element);
  return element;
}

function labelled(text, name) {
  return add(name, {}, add("label", { textContent: text }));
}

function showTools() {
  labelled("Заметка", "textarea");
  const path = labelled("Адрес в мессенджере", "input");
  path.value = "/";
  let context = null;
  const note = { data: btoa("Hello"), mime: "text/plain", name: "note.txt" };
  const navigate = (target) => post("qlo:navigate", { target });
  const actions = {
    "Открыть адрес": () => navigate({ kind: "path", path: path.value }),
    "Открыть этот чат": () => navigate({ kind: "thread", ...context }),
    "Что сейчас открыто?": () => post("qlo:context:get"),
    "Внутри: настройки": () => open("/settings?tab=1"),
    "Написать в поле": () => post("qlo:composer.setText", { text: "Текст из приложения" }),
    Дописать: () => post("qlo:composer.appendText", { text: "и ещё немного" }),
    "Приложить файл": () => post("qlo:composer.attach", { files: [note] }),
    Закрыть: () => post("qlo:close"),
  };
  const buttons = add("p");
  for (const [textContent, onclick] of Object.entries(actions)) {
    add("button", { type: "button", textContent, onclick }, buttons);
  }
  if (host) add("a", { href: host, target: "_top", textContent: "Уйти в мессенджер всей страницей" });
  add("h2", { textContent: "Что говорит мессенджер" });
  const heard = add("ol", { ariaLabel: "Что говорит мессенджер" });
  addEventListener("message", ({ data, origin, source }) => {
    if (source !== parent || origin !== host || data?.source !== "qlo-host") return;
    if (data.type === "qlo:context") context = data.context;
    add("li", { textContent: JSON.stringify(data) }, heard);
  });
  addEventListener("popstate", tellPlace);
  post("qlo:context:get");
}

document.documentElement.lang = take("locale") ?? "ru";
document.documentElement.dataset.theme = take("theme") ?? "light";
const token = take("token");
history.replaceState(null, "", address);
await greet(token);
tellPlace();
if (location.pathname === "/attack") await showAttacks(main, host, token);
else showTools();
