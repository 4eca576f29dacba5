import * as v from "valibot";
import { endpoint } from "./endpoint";
import { id, paged, wholeNumber } from "./values";

/** An id, which may arrive as a number or as text. */
const name = v.pipe(v.unknown(), v.transform(String));
const text = v.nullish(v.string(), "");
const count = v.pipe(v.nullish(v.number(), 0), v.transform(Math.trunc));
const flag = v.pipe(
  v.nullish(v.number(), 0),
  v.transform((value) => value === 1),
);
const optionalName = v.pipe(
  v.nullish(v.union([v.string(), v.number()])),
  v.transform((value) => (value === null || value === undefined || value === "" ? undefined : String(value))),
);

/** The id of a deck in the market, not of the learner's copy. */
export type MarketDeckId = number & { readonly of?: "marketDeck" };
const marketDeckId = v.pipe(
  id,
  v.transform((value): MarketDeckId => value),
);

export const marketDeck = v.object({
  id: marketDeckId,
  name: text,
  category_id: v.pipe(
    optionalName,
    v.transform((value) => value ?? ""),
  ),
  card_count: count,
  /** How many questions a game can make from it. Missing until they have been counted. */
  question_count: v.nullish(v.number()),
  image_url: text,
  description: text,
  is_recommended: flag,
  tags: v.optional(v.unknown()),
  study_count: count,
  score: v.nullish(v.number(), 5),
  badge: text,
  publisher_id: optionalName,
  publisher_name: text,
  publisher_avatar: text,
  publisher_title: text,
  publisher_bio: text,
  publisher_verified: flag,
});

/** Accepts `{ list }`, and plain arrays from older servers. */
const listOf = <Item extends v.GenericSchema>(item: Item) =>
  v.pipe(
    v.union([v.array(item), v.object({ list: v.nullish(v.array(item), []) })]),
    v.transform((answer): v.InferOutput<Item>[] => ("list" in answer ? answer.list : answer)),
  );

const pageOf = <Item extends v.GenericSchema>(item: Item) =>
  v.object({ list: v.nullish(v.array(item), []), total: count });

const marketSorts = ["hot", "latest", "composite", "rating"] as const;
export type MarketSort = (typeof marketSorts)[number];

export const publicDecks = endpoint({
  method: "GET",
  path: "/app/market/public/decks",
  request: v.object({
    ...paged(20),
    category_id: v.optional(v.string()),
    keyword: v.optional(v.string()),
    is_recommended: v.optional(wholeNumber),
    publisher_id: v.optional(v.string()),
    /** 1 adds decks in other languages, after those in the learner's. */
    any_language: v.optional(wholeNumber),
    sort: v.optional(v.picklist(marketSorts), "hot"),
  }),
  data: listOf(marketDeck),
});

export type PublicDecksRequest = v.InferInput<typeof publicDecks.request>;

const marketCategory = v.object({
  id: name,
  name: text,
  parent_id: optionalName,
  icon: text,
  emoji: text,
  icon_url: text,
});

export const marketCategories = endpoint({
  method: "GET",
  path: "/app/category",
  data: listOf(marketCategory),
});

export const rankZones = ["bestseller", "exam"] as const;

export const rankedDecks = endpoint({
  method: "GET",
  path: "/app/market/rank",
  request: v.object({
    ...paged(50),
    type: v.optional(v.picklist(rankZones), "bestseller"),
    category_id: v.optional(v.string()),
  }),
  data: pageOf(marketDeck),
});

/** A creator of decks. */
export const marketPublisher = v.object({
  id: v.pipe(v.nullish(v.number(), 0)),
  publisher_id: optionalName,
  name: text,
  avatar_url: text,
  title: text,
  bio: text,
  is_verified: flag,
  badge_tag: text,
  contact_email: text,
  website: text,
  featured_deck: text,
  student_count: count,
  deck_count: count,
  rating: v.nullish(v.number(), 0),
});

export const rankedPublishers = endpoint({
  method: "GET",
  path: "/app/market/publisher/rank",
  request: v.object({ ...paged(20), keyword: v.optional(v.string()) }),
  data: pageOf(marketPublisher),
});

export const publisherDetail = endpoint({
  method: "GET",
  path: "/app/market/publisher/detail",
  request: v.object({ id: v.optional(id), publisher_id: v.optional(v.string()) }),
  data: marketPublisher,
});

/** The decks that the learner has installed, on any phone. */
export const myMarketDecks = endpoint({
  method: "GET",
  path: "/app/deck/mine",
  request: v.object({ sort: v.optional(v.string()), keyword: v.optional(v.string()) }),
  data: listOf(
    v.object({
      ...marketDeck.entries,
      id: v.optional(v.unknown()),
      market_deck_id: marketDeckId,
      summary: text,
    }),
  ),
  needsLogin: true,
});

const packaged = v.object({
  ...marketDeck.entries,
  vpack_url: v.nullish(v.string()),
  cdn_json_url: v.nullish(v.string()),
  package_id: text,
  /** In bytes. Older servers do not send it. */
  package_size: v.nullish(v.number()),
});

const ofDeck = { deck_id: marketDeckId };

/** A deck, with the URL of its package. */
export const marketDeckDetail = endpoint({
  method: "GET",
  path: "/app/market/deck/:deck_id",
  request: v.object(ofDeck),
  data: v.pipe(
    v.union([v.object({ deck: packaged }), packaged]),
    v.transform((answer) => ("deck" in answer ? answer.deck : answer)),
  ),
});

const previewNotetype = v.object({
  id: v.number(),
  type: v.nullish(v.number(), 0),
  originalStockKind: v.nullish(v.number(), 0),
  name: text,
  css: text,
  latexPre: text,
  latexPost: text,
  fields: v.array(v.object({ ord: v.number(), name: text })),
  templates: v.array(
    v.object({
      ord: v.number(),
      name: text,
      qfmt: text,
      afmt: text,
      bqfmt: text,
      bafmt: text,
      originalStockKind: v.nullish(v.number(), 0),
    }),
  ),
});

const previewItem = v.object({
  note_id: v.number(),
  card_id: v.number(),
  deck_id: v.nullish(v.number(), 0),
  notetype_id: v.number(),
  card_ord: v.nullish(v.number(), 0),
  flds: v.nullish(v.array(v.string())),
  flds_raw: v.nullish(v.string()),
  sfld: text,
  tags: text,
});

export const deckContent = v.object({
  total: count,
  media_base_url: text,
  items: v.nullish(v.array(previewItem), []),
  notetypes: v.nullish(v.array(previewNotetype), []),
});
export type DeckContent = v.InferInput<typeof deckContent>;

/** A preview with some cards of a deck. */
export const marketDeckCards = endpoint({
  method: "GET",
  path: "/app/market/deck/:deck_id/cards",
  request: v.object({ ...ofDeck, ...paged(20) }),
  data: deckContent,
});

export const reportReasons = ["copyright", "porn", "political", "spam", "other"] as const;

export const reportDeck = endpoint({
  method: "POST",
  path: "/app/market/deck/report",
  request: v.object({
    deck_id: id,
    reason_type: v.picklist(reportReasons),
    description: v.optional(v.pipe(v.string(), v.maxLength(2000)), ""),
  }),
  needsLogin: true,
});

const deckReport = v.object({
  id: v.number(),
  deck_id: v.number(),
  deck_name: text,
  reason_type: text,
  description: text,
  status: v.nullish(v.string(), "pending"),
  handle_note: text,
  handled_at: text,
  created_at: text,
});

export const deckReportDetail = endpoint({
  method: "GET",
  path: "/app/market/deck/report/detail",
  request: v.object({ report_id: id }),
  data: deckReport,
  needsLogin: true,
});

export const myDeckReports = endpoint({
  method: "GET",
  path: "/app/market/deck/report/my",
  request: v.object(paged(20)),
  data: pageOf(deckReport),
  needsLogin: true,
});

const deckReview = v.object({
  id: v.number(),
  rating: v.nullish(v.number(), 0),
  user_name: text,
  user_avatar: text,
  content: text,
  created_at: text,
});

export const deckReviews = endpoint({
  method: "GET",
  path: "/app/deck/:deck_id/reviews",
  request: v.object({ ...ofDeck, ...paged(20) }),
  data: pageOf(deckReview),
});

export const reviewDeck = endpoint({
  method: "POST",
  path: "/app/deck/:deck_id/review",
  request: v.object({
    ...ofDeck,
    rating: v.pipe(v.number(), v.minValue(1), v.maxValue(5)),
    content: v.optional(v.pipe(v.string(), v.maxLength(2000)), ""),
  }),
  needsLogin: true,
});

/** The operator's commands, sent by `npm run market`. */
export const marketCommand = endpoint({
  method: "POST",
  path: "/market/command",
  request: v.variant("do", [
    v.object({
      do: v.literal("add"),
      /** Paths on the server's disk. The operator's key proves that the caller may read them. */
      file: v.string(),
      cover: v.optional(v.string()),
      about: v.object({
        name: v.optional(v.string()),
        description: v.optional(v.string()),
        category: v.optional(v.string()),
        publisher: v.optional(v.string()),
        tags: v.optional(v.array(v.string())),
        /** Only learners with this language are offered the deck. */
        language: v.optional(v.picklist(["zh", "en"])),
        isRecommended: v.optional(v.boolean()),
        badge: v.optional(v.string()),
        badge_en: v.optional(v.string()),
      }),
    }),
    v.object({ do: v.literal("creators") }),
    v.object({
      do: v.literal("creator"),
      /** Identifies the creator. An unknown name adds a new one. */
      name: v.pipe(v.string(), v.nonEmpty()),
      /** The path of a file, as above. */
      picture: v.optional(v.string()),
      /** Missing values stay unchanged. */
      about: v.object({
        name_en: v.optional(v.string()),
        title: v.optional(v.string()),
        title_en: v.optional(v.string()),
        bio: v.optional(v.string()),
        bio_en: v.optional(v.string()),
        badge: v.optional(v.string()),
        badge_en: v.optional(v.string()),
        contact_email: v.optional(v.string()),
        website: v.optional(v.string()),
        is_verified: v.optional(v.boolean()),
      }),
    }),
    v.object({ do: v.literal("decks") }),
    v.object({ do: v.literal("categories") }),
    v.object({ do: v.literal("remove"), id }),
    v.object({ do: v.literal("reports") }),
    v.object({
      do: v.literal("answer"),
      id,
      status: v.picklist(["resolved", "rejected"]),
      note: v.pipe(v.string(), v.nonEmpty()),
    }),
  ]),
  data: v.object({ lines: v.array(v.string()) }),
});
