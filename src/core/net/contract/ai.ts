import * as v from "valibot";
import { day } from "./economy";
import { endpoint } from "./endpoint";
import { requestId } from "./values";

/** The total length of a request's texts, in characters. */
export const maxAiRequestLength = 20_000;

/** The maximum for one request. */
export const maxCards = 20;

/** Too few gems: `economyCodes.tooFewGems`. Rate limits and long texts have the codes of `apiCodes`. */
export const aiCodes = {
  /** The server, or the service behind its model, has reached its limit for today. */
  noEnergy: 51,
  noModel: 6001,
  /** The account has another request in progress. `data.request_id` is its id. */
  busy: 6002,
  /** The model did not answer, stopped midway or returned nothing usable. This is free. */
  failed: 6003,
  cancelled: 6004,
  /** There is no earlier request for one with `is_again`. */
  unknownRequest: 6005,
} as const;

/** How long answers are kept for learners who lost the connection or closed the app. */
export const answerRetentionMs = 7 * 86_400_000;

/**
 * Part of every request to a model. The work continues after a lost connection. A retry with the same
 * `request_id` gets the same result while it is kept, and is charged once. After a failure, it starts again.
 */
const work = {
  request_id: requestId,
  date: v.optional(day),
  /** Only fetches the result of an earlier request, and never starts a new one. */
  is_again: v.optional(v.boolean()),
};

const text = v.nullish(v.string(), "");
const name = v.pipe(v.string(), v.maxLength(500));

/**
 * Cancels a request. This is free, unless a good part of an answer has been read. Without data, the server does
 * not know the request: it may still arrive, and be charged.
 */
export const cancelAi = endpoint({
  method: "POST",
  path: "/app/ai/cancel",
  request: v.object({ request_id: requestId }),
  data: v.nullish(v.object({ is_paid: v.boolean() })),
  needsLogin: true,
  priority: "high",
});

export const aiRoles = ["system", "user", "assistant"] as const;

/** Responds with `chatEvent`s as server-sent events. A refusal before the first one is JSON. */
export const chatStream = endpoint({
  method: "POST",
  path: "/app/ai/chat-stream",
  request: v.object({
    ...work,
    messages: v.pipe(
      v.array(v.object({ role: v.picklist(aiRoles), content: v.string() })),
      v.minLength(1),
      v.maxLength(100),
    ),
    client_id: v.optional(name),
    session_id: v.optional(name),
    note_id: v.optional(v.number()),
    prompt_id: v.optional(name),
    title: v.optional(name),
  }),
  needsLogin: true,
});

const scalar = v.nullish(v.pipe(v.union([v.string(), v.number(), v.boolean()]), v.transform(String)));

/** The data of each server-sent event. `[DONE]` follows the last one. */
export const chatEvent = v.object({
  /** The next part of the answer, which may begin with the model's reasoning: see `stripThinking`. */
  content: scalar,
  /** An error message for the learner, which ends the answer. `code` is the reason. */
  error: v.optional(v.nullable(v.string())),
  code: v.nullish(v.number()),
  session_id: scalar,
  message_id: scalar,
  request_id: scalar,
  usage: v.optional(v.unknown()),
});

const suggestion = v.object({
  name: text,
  prompt_template: text,
  type: v.nullish(v.string(), "single"),
  tone: v.nullish(v.string(), "amber"),
  description: text,
});

/** Suggests prompts for a note type. Free. */
export const suggestPrompts = endpoint({
  method: "POST",
  path: "/app/ai/prompt-suggest",
  request: v.object({
    ...work,
    notetype_name: name,
    fields: v.array(v.object({ name, type: v.optional(name), description: v.optional(v.string()) })),
    sample_values: v.optional(v.array(v.record(v.string(), v.string())), []),
    /** Such as zh-CN. */
    language: v.optional(name),
    user_instruction: v.optional(v.string()),
    current_prompts: v.optional(v.array(suggestion), []),
  }),
  data: v.object({ suggestions: v.nullish(v.array(suggestion), []), reply: text }),
  needsLogin: true,
});

const whole = (usual: number) => v.pipe(v.nullish(v.number(), usual), v.transform(Math.trunc));

/** The kinds of cards that can be made from a text, with names in the language of the request. */
export const listScenarios = endpoint({
  method: "GET",
  path: "/app/ai/scenario/list",
  request: v.object({ target_type: v.optional(v.literal("card_generation")) }),
  data: v.object({
    list: v.nullish(
      v.array(
        v.object({
          id: whole(0),
          scene_code: text,
          name: text,
          supported_kinds: v.nullish(v.array(v.string()), []),
          default_count: whole(5),
        }),
      ),
      [],
    ),
  }),
});

export const generateCards = endpoint({
  method: "POST",
  path: "/app/ai/card-generate",
  request: v.object({
    ...work,
    scene_code: name,
    source_content: v.pipe(v.string(), v.trim(), v.nonEmpty()),
    card_count: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(maxCards)),
    custom_instruction: v.optional(v.string()),
    /** Defaults to the kinds of the scenario. An empty list requests only `notetypes`. */
    supported_kinds: v.optional(v.array(name)),
    /** The learner's own note types that cards may use, with their fields. By default only built-in ones. */
    notetypes: v.optional(v.array(v.object({ name, fields: v.array(name) })), []),
  }),
  data: v.object({
    /** `{ kind, front, back, … }`, or `{ type: "custom", notetype_name, fields, tags }`. */
    cards: v.nullish(v.array(v.unknown()), []),
    /** The model's original text, for apps that can read more from it. */
    raw_result: text,
  }),
  needsLogin: true,
});

/** Redesigns one card template. */
export const beautifyTemplate = endpoint({
  method: "POST",
  path: "/app/ai/template/beautify-slot",
  request: v.object({
    ...work,
    notetype_name: name,
    field_names: v.array(name),
    current_qfmt: v.optional(v.string()),
    current_afmt: v.optional(v.string()),
    sample_card: v.optional(v.record(v.string(), v.string())),
    language: v.optional(name),
  }),
  data: v.object({ qfmt: text, afmt: text, css: text, explanation: text }),
  needsLogin: true,
});
