import * as v from "valibot";
import { day } from "./economy";
import { endpoint } from "./endpoint";
import { requestId } from "./values";

/** Of all texts of a request together, in characters. */
export const longestAiRequest = 20_000;

/** For one request; whoever wants more asks again. */
export const mostCards = 20;

/** Too few gems: `economyCodes.tooFewGems`. Too often, or too long: those of every subject. */
export const aiCodes = {
  /** The server has answered as much as it may today, or its model's service has. */
  noEnergy: 51,
  /** There is no model here. */
  noModel: 6001,
  /** The account has another request in work. `data.request_id` names it. */
  busy: 6002,
  /** The model did not answer, broke off or made nothing of use. It cost nothing. */
  failed: 6003,
  cancelled: 6004,
  /** What was asked for with `is_again` is not there. */
  neverBegun: 6005,
} as const;

/** For whoever lost the connection, or closed the app. */
export const answersKeptMs = 7 * 86_400_000;

/**
 * What a request to a model carries. A lost connection does not end the work: whoever sends the same `request_id` again
 * while the answer is kept gets the same result, and pays once. After a failure it begins anew.
 */
const work = {
  request_id: requestId,
  date: v.optional(day),
  /** Fetches what was asked before, and begins nothing. */
  is_again: v.optional(v.boolean()),
};

const text = v.nullish(v.string(), "");
const name = v.pipe(v.string(), v.maxLength(500));

/** Ends the work on a request. Nothing is paid for it, unless a good part of an answer has been read. */
export const cancelAi = endpoint({
  method: "POST",
  path: "/app/ai/cancel",
  request: v.object({ request_id: requestId }),
  data: v.nullish(v.object({ is_paid: v.boolean() })),
  needsLogin: true,
  turn: "first",
});

export const aiRoles = ["system", "user", "assistant"] as const;

/** Answers with an event stream of `chatEvent`; a refusal before the first one is an envelope. */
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

/** What follows `data:` in each line of the stream. After the last one comes `[DONE]`. */
export const chatEvent = v.object({
  /** The next piece. Together they may begin with what the model thinks: see `withoutThoughts`. */
  content: scalar,
  /** For the learner. It ends the answer, and `code` says why. */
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

/** Prompts that suit a type of notes. Free. */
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

/** What kind of cards to make of a text. Names are in the language of the request. */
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
    card_count: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(mostCards)),
    custom_instruction: v.optional(v.string()),
    /** Without it, those of the scenario. An empty list asks for nothing but `notetypes`. */
    supported_kinds: v.optional(v.array(name)),
    /** Types of the learner's own that cards may have, each with its fields. Without any, only the usual kinds come. */
    notetypes: v.optional(v.array(v.object({ name, fields: v.array(name) })), []),
  }),
  data: v.object({
    /** `{ kind, front, back, … }`, or `{ type: "custom", notetype_name, fields, tags }`. */
    cards: v.nullish(v.array(v.unknown()), []),
    /** What the model wrote, for whoever can make more of it. */
    raw_result: text,
  }),
  needsLogin: true,
});

/** Another look for one card template. */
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
