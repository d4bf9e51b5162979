import { pageOf } from "../data/views/channels.ts";
import { appFile } from "../sample-app/files.ts";
import { Answer, type Call, Refusal, type Route, route } from "../server/route.ts";

/** What the builder knows of an agent that has a page of its own. */
function agentApp({ world, params }: Call): unknown {
  const worlds = [...world.spaces.workspaces.values()];
  const agent = worlds
    .flatMap(({ agents }) => [...agents.values()])
    .find(({ globalId }) => globalId === params.agent);
  if (!agent) throw new Refusal(404, "APP_NOT_FOUND");
  return {
    id: agent.globalId,
    name: agent.name,
    status: "ready",
    has_ui: 1,
    access: "private",
    iframe_src: pageOf(agent),
    marketplace_agent_id: agent.globalId,
    about_md: `## ${agent.name}\n\n${agent.description}`,
  };
}

export const appPageRoutes: Route[] = [
  route("GET", "/api/apps/:agent", agentApp, { api: "media", kind: "registry" }),
  // Whatever else is asked on the https port is the page of some app.
  route(
    "GET",
    "/**",
    ({ path }) => {
      const { bytes, headers } = appFile(path);
      return new Answer(bytes, { raw: true, headers });
    },
    { api: "media", open: true },
  ),
];
