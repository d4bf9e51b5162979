import type { BridgeDialog, Message } from "./records.ts";
import type { World } from "./world.ts";

type DeliveryStatus = "PENDING" | "DELIVERED" | "FAILED";

interface Delivery {
  bridge: { id: string; name: string };
  /** The dialog's name outside. */
  thread_id: string;
  delivery_status: DeliveryStatus;
  error_info?: string;
}

const deliveriesOf = ({ extras }: Message) => (extras.published_bridge_threads ?? []) as Delivery[];

export const deliveryStatus = (message: Message, dialog: BridgeDialog): DeliveryStatus | undefined =>
  deliveriesOf(message).find(({ thread_id }) => thread_id === dialog.id)?.delivery_status;

/** Notes on the message whether it has reached the people of a dialog. */
export function setDelivery(
  { bridges }: World,
  dialog: BridgeDialog,
  message: Message,
  status: DeliveryStatus,
): void {
  const bridge = bridges.get(dialog.thread.outside?.bridgeId ?? "");
  if (!bridge) return;
  message.extras.published_bridge_threads = [
    ...deliveriesOf(message).filter(({ thread_id }) => thread_id !== dialog.id),
    {
      bridge: { id: bridge.id, name: bridge.name },
      thread_id: dialog.id,
      delivery_status: status,
      ...(status === "FAILED" ? { error_info: "Собеседник сейчас недоступен" } : {}),
    },
  ];
}
