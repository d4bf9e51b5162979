import type { AccessType } from "../data/apps.ts";
import { acceptLink, previewLink, revokeLink, shareApp } from "../data/changes/appAccess.ts";
import { seesThread } from "../data/rights.ts";
import { findThread } from "../data/spaces.ts";
import { installationView, shareLinkView } from "../data/views/apps.ts";
import { type Call, NO_CONTENT, Refusal, type Route, route } from "../server/route.ts";
import { managed } from "./apps.ts";
import { idOf, textOf } from "./input.ts";

function readType(value: unknown): AccessType {
  if (value !== undefined && value !== "USER" && value !== "ADMIN")
    throw new Refusal(400, "INVALID_ACCESS_TYPE");
  return value ?? "USER";
}

function share(call: Call): unknown {
  const { world, userId, body } = call;
  const installation = managed(call);
  const thread = findThread(world, idOf(body.target_id) ?? "");
  const kind = textOf(body.target_kind);
  if (!thread || thread.type !== kind) throw new Refusal(404, "TARGET_NOT_FOUND");
  if (!seesThread(world, thread, userId)) throw new Refusal(400, "NOT_A_MEMBER_OF_TARGET");
  const link = shareApp(world, installation, userId, thread, {
    kind,
    streamId: idOf(body.stream_id),
    type: readType(body.role),
    lowersOthers: body.apply_role_to_accepted === true,
  });
  return shareLinkView(installation, link);
}

function preview({ world, params, userId }: Call): unknown {
  const { canAccept, hasAccess, installation, link } = previewLink(world, params.key ?? "", userId);
  const { catalogId, description, id, name } = installation;
  return {
    installation: { id, name, description, app_global_id: catalogId },
    role: link.type,
    already_has_access: hasAccess,
    can_accept: canAccept,
  };
}

const feature = { feature: "app_sharing" } as const;
const LINKS = "/apps/installed/:installation/share-links";

export const appSharingRoutes: Route[] = [
  route("POST", LINKS, share, feature),
  route(
    "GET",
    LINKS,
    (call) => {
      const installation = managed(call);
      return { links: installation.links.map((link) => shareLinkView(installation, link)) };
    },
    feature,
  ),
  route(
    "DELETE",
    `${LINKS}/:link`,
    (call) => {
      revokeLink(call.world, managed(call), idOf(call.params.link) ?? "");
      return NO_CONTENT;
    },
    feature,
  ),
  route("GET", "/apps/share-links/:key", preview, feature),
  route(
    "POST",
    "/apps/share-links/accept",
    ({ world, userId, body }) => ({
      installation: installationView(world, acceptLink(world, textOf(body.key) ?? "", userId), userId),
    }),
    feature,
  ),
];
