import type { NotificationCategory } from "../../src/core/net/contract/notifications";
import type { Database } from "../database/openDatabase";
import type { Owned, SupportTables } from "./tables";

interface Notice {
  /** An account or a phone. `{}` means everybody. */
  readonly to: Partial<Owned>;
  readonly category: NotificationCategory;
  readonly type_label: string;
  readonly title: string;
  readonly content: string;
  readonly icon: string;
  /** What a tap opens, such as a ticket or a report. */
  readonly about?: { readonly type: string; readonly id: number };
  readonly now: number;
}

const shorten = (text: string) => ([...text].length > 200 ? `${[...text].slice(0, 200).join("")}…` : text);

/** Stores a notification and returns its id. */
export async function notify(
  database: Database<SupportTables>,
  { to, about, now, ...shown }: Notice,
): Promise<number> {
  const { id } = await database
    .insertInto("notifications")
    .values({
      ...shown,
      account_id: to.account_id ?? null,
      anonymous_id: to.anonymous_id ?? null,
      summary: shorten(shown.content),
      action_type: about?.type ?? "none",
      action_target: about ? String(about.id) : "",
      created_at: new Date(now),
    })
    .returning("id")
    .executeTakeFirstOrThrow();
  return id;
}
