import * as v from "valibot";
import { endpoint } from "./endpoint";
import { anonymousId } from "./support";
import { id, wholeNumber } from "./values";

const notificationCategories = ["study", "service", "system", "social"] as const;

export type NotificationCategory = (typeof notificationCategories)[number];

const text = (otherwise = "") => v.nullish(v.string(), otherwise);
const number = v.pipe(v.nullish(v.number(), 0), v.transform(Math.trunc));

/** The messages belong to the signed-in account, or without one to this phone. */
const reader = { anonymous_id: v.optional(anonymousId) };

export const notification = v.object({
  id: number,
  user_id: number,
  category: v.fallback(v.picklist(notificationCategories), "system"),
  type_label: text("系统通知"),
  title: text(),
  summary: text(),
  content: text(),
  icon: text("bell"),
  /** What it opens: `feedback`, `report`, `deck`, `review`, or nothing. */
  action_type: text("none"),
  action_target: text(),
  is_read: v.pipe(
    v.optional(v.unknown(), false),
    v.transform((value) => value === true || value === 1),
  ),
  /** The text that is displayed, in the reader's time zone: `2024-03-05 09:07:02`. */
  created_at: v.pipe(
    v.optional(v.unknown(), ""),
    v.transform((value) => String(value ?? "")),
  ),
});

export type AppNotification = v.InferOutput<typeof notification>;

export const listNotifications = endpoint({
  method: "GET",
  path: "/app/notification/list",
  request: v.object({
    category: v.picklist(["all", ...notificationCategories]),
    page: v.optional(wholeNumber, 1),
    pageSize: v.optional(v.pipe(wholeNumber, v.minValue(1), v.maxValue(100)), 20),
    /** How many minutes the reader's clock is ahead of UTC. */
    utc_offset: v.optional(v.pipe(wholeNumber, v.minValue(-900), v.maxValue(900))),
    ...reader,
  }),
  data: v.optional(
    v.object({ list: v.nullish(v.array(notification), []), total: number, unread_count: number }),
    {},
  ),
});

export const countUnread = endpoint({
  method: "GET",
  path: "/app/notification/unread-count",
  request: v.object(reader),
  data: v.optional(v.object({ unread_count: number }), {}),
});

const success = v.optional(
  v.object({
    success: v.pipe(
      v.optional(v.unknown(), false),
      v.transform((value) => value === true),
    ),
  }),
  {},
);

export const markNotificationRead = endpoint({
  method: "POST",
  path: "/app/notification/read",
  request: v.object({ id: v.optional(wholeNumber, 0), all: v.optional(v.boolean(), false), ...reader }),
  data: success,
});

export const deleteNotification = endpoint({
  method: "POST",
  path: "/app/notification/delete",
  request: v.object({ id, ...reader }),
  data: success,
});
