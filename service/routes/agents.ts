import { takeAddress } from "../data/apps.ts";
import { newPlaceId } from "../data/ids.ts";
import type { Agent, Json } from "../data/records.ts";
import { accessDenied } from "../data/rights.ts";
import { agentView, managesChannel, pageOf } from "../data/views/channels.ts";
import { type Call, NO_CONTENT, Refusal, type Route, registryRoute } from "../server/route.ts";
import { type Catalog, catalogView, contentOf, kindOf, requireWorkspaceAdmin } from "./connected.ts";
import { idOf, idsOf } from "./input.ts";

const KINDS: Catalog = [
  ["recipes", "Рецепты", "Подбирает рецепт по тому, что есть на складе"],
  ["reviews", "Отзывы", "Читает отзывы и отвечает вежливо"],
  ["shifts", "Смены", "Составляет график на неделю"],
  ["translator", "Переводчик", "Переводит меню на десять языков"],
];

function listCatalog({ world }: Call): unknown {
  const created_user = { id: world.keys.get("kira")?.id };
  const published_at = world.clock.now() - 90 * 86_400_000;
  return { agents: catalogView(KINDS).map((item) => ({ ...item, created_user, published_at })) };
}

function agentOf({ world, params }: Call): Agent {
  const agent = world.agents.get(idOf(params.agent) ?? "");
  if (!agent) throw new Refusal(404, "AGENT_NOT_FOUND");
  return agent;
}

function managedAgent(call: Call): Agent {
  const agent = agentOf(call);
  if (!managesChannel(call.world, agent, call.userId)) throw accessDenied();
  return agent;
}

const agentDetails = (agent: Agent): Json => ({
  ...agentView(agent),
  user_admins: agent.adminIds.map((id) => ({ id })),
});

function createAgent(call: Call): unknown {
  const { world, userId, body } = call;
  requireWorkspaceAdmin(call);
  const globalId = kindOf(body.agent_global_id, KINDS);
  const adminIds = idsOf(body.user_admin_ids) ?? [userId];
  const id = newPlaceId(world);
  const agent: Agent = { id, globalId, ...contentOf(call), adminIds, address: takeAddress(world, id) };
  world.agents.set(agent.id, agent);
  return { id, setting_url: pageOf(agent, "/settings") };
}

function changeAgent(call: Call): unknown {
  const agent = managedAgent(call);
  Object.assign(agent, contentOf(call, agent));
  agent.adminIds = idsOf(call.body.user_admin_ids) ?? agent.adminIds;
  return NO_CONTENT;
}

export const agentRoutes: Route[] = [
  registryRoute("GET", "/agents", listCatalog, { api: "auth-api" }),
  registryRoute("GET", "/agents", ({ world }) => ({
    agents: [...world.agents.values()].map((agent) => agentView(agent)),
  })),
  registryRoute("POST", "/agents", createAgent),
  registryRoute("GET", "/agents/:agent", (call) => agentDetails(agentOf(call))),
  registryRoute("PATCH", "/agents/:agent", changeAgent),
  registryRoute("DELETE", "/agents/:agent", (call) => {
    call.world.agents.delete(managedAgent(call).id);
    return NO_CONTENT;
  }),
];
