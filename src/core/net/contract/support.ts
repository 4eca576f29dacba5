import * as v from "valibot";
import { endpoint } from "./endpoint";
import { id, requestId, wholeNumber } from "./values";

export const feedbackTypes = ["bug", "feature", "ui", "payment", "other"] as const;
const feedbackStatuses = ["pending", "processing", "replied", "resolved", "closed"] as const;

export type FeedbackType = (typeof feedbackTypes)[number];
export type FeedbackStatus = (typeof feedbackStatuses)[number];

/** The limits are higher than those of the app's form. */
const text = (maxLength: number) => v.pipe(v.string(), v.trim(), v.maxLength(maxLength));
const shortText = v.optional(text(200), "");

/** Identifies a phone. It is random, since it gives access to everything that was written on that phone. */
export const anonymousId = v.pipe(v.string(), v.minLength(16), v.maxLength(100));

const someText = (otherwise = "") => v.nullish(v.string(), otherwise);
const someNumber = v.pipe(v.nullish(v.number(), 0), v.transform(Math.trunc));
/** Epoch milliseconds, or `undefined` if the text is not a time. */
const someTime = v.pipe(
  v.nullish(v.string(), ""),
  v.transform((text) => {
    const time = Date.parse(text);
    return Number.isNaN(time) ? undefined : time;
  }),
);

const feedbackMessage = v.object({
  id: someNumber,
  feedback_id: someNumber,
  /** `user` is the learner, `system` a note, and anything else support. */
  sender_type: someText("user"),
  sender_id: someNumber,
  sender_name: someText(),
  content: someText(),
  images: v.pipe(
    v.nullish(v.array(v.unknown()), []),
    v.transform((images) => images.map(String)),
  ),
  is_internal: someNumber,
  created_at: someTime,
});

export type FeedbackMessage = v.InferOutput<typeof feedbackMessage>;

export const feedbackTicket = v.pipe(
  v.object({
    id: someNumber,
    feedback_code: someText(),
    feedback_type: v.fallback(v.picklist(feedbackTypes), "other"),
    title: someText(),
    latest_content: someText(),
    status: v.fallback(v.picklist(feedbackStatuses), "pending"),
    priority: someText("normal"),
    /** 0 until the learner has rated the answer, then 1 to 5. */
    satisfaction: someNumber,
    message_count: v.nullish(v.number()),
    latest_message_at: someTime,
    created_at: someTime,
    updated_at: someTime,
    app_version: someText(),
    os_version: someText(),
    device_model: someText(),
    contact_info: someText(),
    messages: v.nullish(v.array(feedbackMessage), []),
  }),
  v.transform(({ message_count, ...ticket }) => ({
    ...ticket,
    messageCount: Math.trunc(message_count ?? (ticket.messages.length || 1)),
  })),
);

export type FeedbackTicket = v.InferOutput<typeof feedbackTicket>;

export const listTickets = endpoint({
  method: "GET",
  path: "/app/feedback/list",
  request: v.object({
    page: v.optional(wholeNumber, 1),
    pageSize: v.optional(v.pipe(wholeNumber, v.minValue(1), v.maxValue(100)), 20),
    anonymous_id: anonymousId,
    status: v.optional(v.picklist(feedbackStatuses)),
  }),
  data: v.optional(
    v.object({ list: v.nullish(v.array(feedbackTicket), []), total: v.nullish(v.number()) }),
    {},
  ),
});

export const submitTicket = endpoint({
  method: "POST",
  path: "/app/feedback/submit",
  request: v.object({
    feedback_type: v.fallback(v.picklist(feedbackTypes), "other"),
    title: text(100),
    content: v.pipe(text(2000), v.nonEmpty()),
    images: v.optional(v.pipe(v.array(v.string()), v.maxLength(4)), []),
    anonymous_id: anonymousId,
    app_version: shortText,
    contact_info: shortText,
    device_model: shortText,
    os_version: shortText,
    request_id: v.optional(requestId),
  }),
  data: v.object({ id: someNumber, feedback_code: someText() }),
});

export const readTicket = endpoint({
  method: "GET",
  path: "/app/feedback/detail",
  request: v.object({ id, anonymous_id: anonymousId }),
  data: feedbackTicket,
});

export const replyToTicket = endpoint({
  method: "POST",
  path: "/app/feedback/reply",
  request: v.object({
    feedback_id: id,
    content: text(2000),
    images: v.optional(v.pipe(v.array(v.string()), v.maxLength(3)), []),
    anonymous_id: anonymousId,
    request_id: v.optional(requestId),
  }),
  data: v.object({ message_id: someNumber }),
});

export const rateTicket = endpoint({
  method: "POST",
  path: "/app/feedback/rate",
  request: v.object({
    id,
    satisfaction: v.pipe(wholeNumber, v.minValue(1), v.maxValue(5)),
    anonymous_id: anonymousId,
  }),
  data: v.optional(v.object({ success: v.optional(v.boolean(), true) }), {}),
});

const notice = { title: v.pipe(text(200), v.nonEmpty()), content: v.pipe(text(4000), v.nonEmpty()) };

/** The operator's commands, sent by `npm run support`. */
export const supportCommand = endpoint({
  method: "POST",
  path: "/support/command",
  request: v.variant("do", [
    v.object({ do: v.literal("list"), status: v.optional(v.picklist(feedbackStatuses)) }),
    v.object({ do: v.literal("show"), id }),
    v.object({
      do: v.literal("answer"),
      id,
      content: v.pipe(text(4000), v.nonEmpty()),
      name: v.optional(text(50)),
    }),
    v.object({ do: v.literal("status"), id, status: v.picklist(feedbackStatuses) }),
    v.object({ do: v.literal("forget"), id }),
    v.object({ do: v.literal("password"), username: v.string() }),
    v.object({ do: v.literal("delete"), username: v.string() }),
    v.object({ do: v.literal("notice"), username: v.string(), ...notice }),
    v.object({ do: v.literal("notice-all"), ...notice }),
    v.object({ do: v.literal("take-back"), id }),
  ]),
  data: v.object({ lines: v.array(v.string()) }),
});
