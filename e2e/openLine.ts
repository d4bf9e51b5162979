import { type AddressInfo, connect, createServer, type Socket } from "node:net";

/** The way to a service, for who is on a train. */
export async function openLine(serviceUrl: string) {
  const { hostname, port } = new URL(serviceUrl);
  const ends = new Set<Socket>();
  let isRefused = false;
  /** Waits while nothing gets through. */
  let passage = Promise.resolve();
  let endSilence = () => {};
  let network = Symbol("network");

  const server = createServer({ allowHalfOpen: true }, (near) => {
    if (isRefused) return void near.resetAndDestroy();
    const far = connect({ host: hostname, port: Number(port), allowHalfOpen: true });
    const ownNetwork = network;
    const carry = (from: Socket, to: Socket) => {
      let carried = Promise.resolve();
      // Systems send anew what gets no answer, also when the program that sent it has given up.
      const next = (step: () => void) => {
        carried = carried.then(() => passage).then(() => void (ownNetwork === network && step()));
      };
      from.on("data", (bytes) => next(() => to.write(bytes)));
      from.on("end", () => next(() => to.end()));
      from.on("error", () => next(() => to.destroy()));
      from.on("close", () => ends.delete(from));
      ends.add(from);
    };
    carry(near, far);
    carry(far, near);
  });
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    refuse() {
      isRefused = true;
      for (const end of ends) end.resetAndDestroy();
    },
    /** Packets vanish without an answer. */
    silence() {
      isRefused = false;
      passage = new Promise((resolve) => {
        endSilence = resolve;
      });
    },
    restore() {
      isRefused = false;
      endSilence();
    },
    /** Nobody hears any more what goes out on connections from before. */
    changeNetwork() {
      network = Symbol("network");
    },
    close() {
      for (const end of ends) end.destroy();
      server.close();
    },
  };
}
