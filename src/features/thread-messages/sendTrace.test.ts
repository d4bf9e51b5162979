// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { readSendTrace, traceSendAck, traceSendEcho, traceSendFinal, traceSendStart } from "./sendTrace";

test("a reply is traced to its event, also when that came before the answer", () => {
  const send = { clientId: "c1", threadId: "9", replyToId: "m0", at: 1 };
  traceSendStart(send);
  expect(readSendTrace()).toEqual([]);

  vi.stubGlobal("__qloDebugEnabled", true);
  traceSendStart(send);
  traceSendStart({ ...send, clientId: "c2", replyToId: null });
  traceSendEcho({ serverId: "m1", at: 2, source: "broadcast" });
  traceSendAck({ clientId: "c1", serverId: "m1", at: 3 });
  traceSendEcho({ serverId: "m1", at: 4, source: "direct" });
  traceSendFinal("c1", "present");
  expect(window.__qloSendTrace?.()).toMatchObject([
    { clientId: "c1", serverAckAt: 3, wsEchoAt: 2, wsEchoSource: "broadcast", finalState: "present" },
  ]);
});
