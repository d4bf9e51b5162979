import { type OutgoingHttpHeaders, request } from "node:http";

/** For tests: a request with any headers, also those that `fetch` keeps to itself. */
export function askLocal(port: number, path: string, headers: OutgoingHttpHeaders = {}, method = "GET") {
  return new Promise<{ status?: number; headers: NodeJS.Dict<string | string[]>; body: Buffer }>(
    (resolve, reject) => {
      const asked = request({ host: "127.0.0.1", port, path, method, headers }, async (answer) => {
        try {
          const body = Buffer.concat(await answer.toArray());
          resolve({ status: answer.statusCode, headers: answer.headers, body });
        } catch (error) {
          reject(error);
        }
      });
      asked.on("error", reject).end();
    },
  );
}
