import { AppDatabase } from "../engine/AppDatabase";
import {
  type DatabaseFailure,
  type DatabaseJob,
  type DatabaseRequest,
  DatabaseServer,
  toFailure,
} from "../engine/DatabaseServer";
import type { SelectResult } from "../engine/SqliteConnection";
import { openDeviceCollection } from "./openDeviceCollection";

export interface RequestMessage {
  id: number;
  request: DatabaseRequest;
}

export type ReplyMessage =
  | { id: number; result: unknown }
  | { id: number; failure: DatabaseFailure }
  | { id: number; progress: unknown };

/** Called by the database worker. Handles the page's requests, and returns the worker's own access. */
export function serveDatabase(jobs: Readonly<Record<string, DatabaseJob>>): AppDatabase {
  const server = new DatabaseServer(openDeviceCollection, jobs);
  const reply = (message: ReplyMessage, transfer: Transferable[] = []) =>
    self.postMessage(message, { transfer });
  self.addEventListener("message", async ({ data: { id, request } }: MessageEvent<RequestMessage>) => {
    try {
      const result = await server.handle(request, (progress) => reply({ id, progress }));
      reply({ id, result }, request.kind === "select" ? [(result as SelectResult).numbers.buffer] : []);
    } catch (error) {
      reply({ id, failure: toFailure(error) });
    }
  });
  return new AppDatabase((request, onProgress) => server.handle(request, onProgress));
}
