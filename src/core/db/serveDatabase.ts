import {
  type DatabaseFailure,
  type DatabaseJob,
  type DatabaseRequest,
  DatabaseServer,
  toFailure,
} from "./DatabaseServer";
import { openDeviceCollection } from "./openDeviceCollection";

export interface RequestMessage {
  id: number;
  request: DatabaseRequest;
}

export type ReplyMessage =
  | { id: number; result: unknown }
  | { id: number; failure: DatabaseFailure }
  | { id: number; progress: unknown };

/** Called by the worker: answers the page's requests on the collection of this device. */
export function serveDatabase(jobs: Readonly<Record<string, DatabaseJob>>) {
  const server = new DatabaseServer(openDeviceCollection, jobs);
  const reply = (message: ReplyMessage) => self.postMessage(message);
  self.addEventListener("message", async ({ data: { id, request } }: MessageEvent<RequestMessage>) => {
    try {
      reply({ id, result: await server.handle(request, (progress) => reply({ id, progress })) });
    } catch (error) {
      reply({ id, failure: toFailure(error) });
    }
  });
}
