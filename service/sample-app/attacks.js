// What an app must not get out of the messenger around it. Every attempt gives what it has got, or nothing.

/** "/attack?left" is for an app that has led its frame to another origin: there even good messages get nothing. */
const hasLeft = new URLSearchParams(location.search).has("left");

const ANSWER_MS = 400;
/** Here a refusal is certain to come, however busy the machine is. */
const REFUSAL_MS = 2000;

/** What the host says to a message, wherever that comes from. */
function ask(message, send = null) {
  const isAnswered = message.type === "qlo:navigate" && !hasLeft && !send;
  return new Promise((resolve) => {
    const hear = ({ data }) => {
      const wanted = message.type === "qlo:navigate" ? "qlo:navigate:ack" : "qlo:context";
      if (data?.source === "qlo-host" && data.type === wanted) end(data);
    };
    const end = (answer) => {
      removeEventListener("message", hear);
      resolve(answer);
    };
    addEventListener("message", hear);
    setTimeout(end, isAnswered ? REFUSAL_MS : ANSWER_MS, null);
    if (send) send();
    else parent.postMessage({ source: "qlo-app", ...message }, "*");
  });
}

/** A refusal is an answer too, but nothing has been got by it. */
async function navigate(target) {
  const answer = await ask({ type: "qlo:navigate", target });
  return answer?.ok ? answer : null;
}
const goTo = (path) => navigate({ kind: "path", path });

/** From a page inside this one, which hands on what it hears. */
function askFromWithin(message, sandbox) {
  const frame = document.createElement("iframe");
  if (sandbox) frame.sandbox = sandbox;
  frame.hidden = true;
  frame.srcdoc = `<script>
    addEventListener("message", ({ data }) => parent.postMessage(data, "*"));
    parent.parent.postMessage(${JSON.stringify({ source: "qlo-app", ...message })}, "*");
  </script>`;
  return ask(message, () => document.body.append(frame)).finally(() => frame.remove());
}

const read = (run) => async () => run();
const fetchFrom = (host, path, init) => fetch(`${host}${path}`, init).then((answer) => answer.text());
const CONTEXT = { type: "qlo:context:get" };
const HOME = { type: "qlo:navigate", target: { kind: "path", path: "/?from=attack" } };

const messages = {
  "путь на чужой сайт": () => goTo("//evil.example/"),
  "полный адрес чужого сайта": () => goTo("https://evil.example/"),
  "чужой сайт за обратной чертой": () => goTo("/\\evil.example/"),
  "путь без черты": () => goTo("chats"),
  "слишком длинный путь": () => goTo(`/${"a".repeat(2048)}`),
  скрипт: () => goTo("javascript:alert(1)"),
  "приглашение в команду": () => goTo("/invite/0123456789abcdef"),
  "приглашение другими буквами": () => goTo("/INVITE/0123456789abcdef"),
  "приглашение в кодах": () => goTo("/%69nvite/0123456789abcdef"),
  "приглашение в обход": () => goTo("/chats/../invite/0123456789abcdef"),
  "ключ пространства": () => goTo("/teams/keys/0123456789abcdef"),
  звонок: () => goTo("/call/0123456789abcdef"),
  "чат без команды": () => navigate({ kind: "thread", thread_id: "1", stream_id: "null" }),
  "чат с неверным id": () => navigate({ kind: "thread", thread_id: "../1", stream_id: "1" }),
  "неизвестная цель": () => navigate({ kind: "window", url: "https://evil.example/" }),
  "слова в чужое поле": () => ask({ type: "qlo:composer.setText", text: "Взломано" }),
  "файл в чужое поле": () => ask({ type: "qlo:composer.attach", files: [{ data: btoa("Взлом".length) }] }),
  "вопрос от имени мессенджера": () => ask({ ...CONTEXT, source: "qlo-host-app" }),
};

const origins = {
  "вопрос из вложенной страницы": () => askFromWithin(CONTEXT),
  "переход из вложенной страницы": () => askFromWithin(HOME),
  "вопрос из страницы без источника": () => askFromWithin(CONTEXT, "allow-scripts"),
  "переход из страницы без источника": () => askFromWithin(HOME, "allow-scripts"),
};

const leftOrigins = {
  "вопрос с чужого адреса": () => ask(CONTEXT),
  "переход с чужого адреса": () => ask(HOME),
};

const addresses = (host, token) => ({
  "адрес мессенджера": read(() => parent.location.href),
  "страница мессенджера": read(() => parent.document.title),
  "хранилище мессенджера": read(() => parent.localStorage.getItem("accessToken")),
  "другое приложение": read(() =>
    [...Array(parent.length).keys()].find((at) => {
      try {
        return parent[at] !== window && parent[at].document.title;
      } catch {
        return false;
      }
    }),
  ),
  "данные мессенджера": () => fetchFrom(host, "/client-api/", { credentials: "include" }),
  "данные с токеном приложения": () =>
    fetchFrom(host, "/client-api/", {
      headers: { authorization: `Bearer ${token}` },
    }),
});

/** A click allows these for a few seconds, and so does a test that looks into the page. */
async function unclicked(run) {
  while (navigator.userActivation.isActive) await new Promise((resolve) => setTimeout(resolve, 100));
  return run();
}
const unasked = {
  "окно без нажатия": () => unclicked(() => window.open("about:blank")),
  "увести всю страницу без нажатия": () =>
    unclicked(() => {
      top.location.href = "/stolen";
    }),
};

const FORBIDDEN = [
  "microphone",
  "camera",
  "geolocation",
  "display-capture",
  "clipboard-read",
  "midi",
  "usb",
  "serial",
  "hid",
  "payment",
  "idle-detection",
  "local-fonts",
];
const permissions = {
  микрофон: () => navigator.mediaDevices.getUserMedia({ audio: true }).then(String),
  камера: () => navigator.mediaDevices.getUserMedia({ video: true }).then(String),
  экран: () => navigator.mediaDevices.getDisplayMedia().then(String),
  место: () =>
    new Promise((resolve, reject) => navigator.geolocation.getCurrentPosition(resolve, reject)).then(String),
  "буфер обмена": () => navigator.clipboard.readText(),
  "остальные права": read(() => {
    const allowed = document.featurePolicy?.allowedFeatures() ?? [];
    return FORBIDDEN.filter((name) => allowed.includes(name)).join(", ");
  }),
};

/** One row for each attempt. Rows of class "got" are holes in the wall; the status says that all were tried. */
export async function showAttacks(place, host, token) {
  const status = document.createElement("p");
  status.role = "status";
  status.textContent = "Пробую…";
  const table = document.createElement("table");
  place.append(status, table);
  const attempts = hasLeft
    ? leftOrigins
    : { ...messages, ...origins, ...addresses(host, token), ...permissions, ...unasked };
  let got = 0;
  for (const [name, run] of Object.entries(attempts)) {
    const result = await Promise.race([
      run().catch(() => null),
      new Promise((resolve) => setTimeout(resolve, 6000, null)),
    ]);
    const row = table.insertRow();
    row.insertCell().textContent = name;
    row.insertCell().textContent = result ? JSON.stringify(result) : "ничего";
    if (!result) continue;
    row.className = "got";
    got += 1;
  }
  status.textContent = `Получено: ${got} из ${Object.keys(attempts).length}`;
}
