/** The page of every app of the demo: it shows where it is and what the client tells it, and can ask for things. */
export const APP_PAGE = `<!doctype html>
<html lang="ru">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>Приложение</title>
<style>
  body { font: 15px/1.5 system-ui, sans-serif; margin: 24px; color: #23303d; background: #f4f7f9 }
  h1 { font-size: 20px; margin: 0 0 4px }
  code { background: #e3eaef; border-radius: 6px; padding: 1px 6px; overflow-wrap: anywhere }
  button { font: inherit; margin: 0 8px 8px 0; padding: 6px 14px; border: 0; border-radius: 10px;
    background: #0f6b8c; color: #fff }
  li { overflow-wrap: anywhere }
</style>
<h1>Приложение</h1>
<p>Открыта страница <code id="place"></code></p>
<p id="actions"></p>
<h2 style="font-size:16px">Что говорит мессенджер</h2>
<ol id="heard"></ol>
<script>
  const post = (type, rest) => parent.postMessage({ source: "qlo-app", type, ...rest }, "*");
  const tellPlace = () => {
    document.getElementById("place").textContent = location.pathname + location.search;
    post("qlo:location", { path: location.pathname + location.search });
  };
  const open = (path) => { history.pushState(null, "", path); tellPlace(); };
  const note = { data: btoa("Hello"), mime: "text/plain", name: "note.txt" };
  const actions = {
    "Что сейчас открыто?": () => post("qlo:context:get"),
    "Внутри: настройки": () => open("/settings"),
    "Открыть главную": () => post("qlo:navigate", { target: { kind: "path", path: "/" } }),
    "Написать в поле": () => post("qlo:composer.setText", { text: "Текст из приложения" }),
    "Дописать": () => post("qlo:composer.appendText", { text: "и ещё немного" }),
    "Приложить файл": () => post("qlo:composer.attach", { files: [note] }),
    "Закрыть": () => post("qlo:close"),
  };
  for (const [label, act] of Object.entries(actions)) {
    const button = document.createElement("button");
    button.textContent = label;
    button.onclick = act;
    document.getElementById("actions").append(button);
  }
  addEventListener("message", ({ data }) => {
    if (!data || data.source !== "qlo-host") return;
    const line = document.createElement("li");
    line.textContent = JSON.stringify(data);
    document.getElementById("heard").append(line);
  });
  addEventListener("popstate", tellPlace);
  tellPlace();
  post("qlo:context:get");
</script>
</html>
`;
