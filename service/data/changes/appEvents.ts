import { type Installation, peopleOfApp } from "../apps.ts";
import type { Json } from "../records.ts";
import { installationView } from "../views/apps.ts";
import type { World } from "../world.ts";

/** To everybody who has the app, or to those named. */
export function tellApp(
  { publisher }: World,
  installation: Installation,
  event: string,
  payload: Json = {},
  people = peopleOfApp(installation),
): void {
  for (const id of new Set(people)) {
    publisher.tell(id, "apps:user", event, { app_id: installation.id, ...payload });
  }
}

export function tellAppChanged(world: World, installation: Installation): void {
  for (const id of peopleOfApp(installation)) {
    const payload = { installation: installationView(world, installation, id) };
    tellApp(world, installation, "app_updated", payload, [id]);
  }
}
