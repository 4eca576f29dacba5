import type { ColumnType, Generated } from "kysely";
import type { Language } from "../../src/core/text/Text";
import type { AccountId } from "../core/Api";
import type { Migrations } from "../database/migrate";

type Time = ColumnType<Date, Date | string, Date | string>;

export interface MarketTables {
  market_categories: {
    id: Generated<number>;
    parent_id: number | null;
    name_zh: string;
    name_en: string;
    emoji: string;
    position: number;
    /** Whether the ranking of exam decks includes this category and its subcategories. */
    is_for_exams: Generated<boolean>;
  };
  market_publishers: {
    id: Generated<number>;
    name: string;
    title: string;
    bio: string;
    /** The texts for English readers. Null: they see the general ones. */
    name_en: Generated<string | null>;
    title_en: Generated<string | null>;
    bio_en: Generated<string | null>;
    avatar_url: string;
    /** The file at `avatar_url`. Null if the creator has no picture. */
    picture: Buffer | null;
    is_verified: boolean;
    /** An award by the market, such as "Most learnt in 2026". */
    badge: Generated<string>;
    badge_en: Generated<string | null>;
    contact_email: Generated<string>;
    website: Generated<string>;
  };
  market_decks: {
    id: Generated<number>;
    name: string;
    description: string;
    /** Only learners who use this language are offered the deck. Null: all are. */
    language: string | null;
    category_id: number | null;
    publisher_id: number | null;
    /** Separated by commas. */
    tags: string;
    /** The text that a search reads, in lower case. */
    search: string;
    card_count: number;
    is_recommended: boolean;
    /** Shown on its cover, such as "New". */
    badge: Generated<string>;
    badge_en: Generated<string | null>;
    image_url: string;
    /** Cards to try, as JSON in the form that the app expects. */
    preview: string;
    created_at: Time;
    learners: Generated<number>;
    rating_sum: Generated<number>;
    rating_count: Generated<number>;
    /**
     * A migration sets it to null to have the questions generated again: within an hour, or when a learner
     * wants to play the deck.
     */
    question_count: number | null;
  };
  /** The questions of matches. */
  market_questions: {
    id: Generated<number>;
    deck_id: number;
    guid: string;
    ord: number;
    stem: string;
    /** `options` and `correct` are JSON arrays. */
    options: string;
    correct: string;
    explanation: string;
  };
  /**
   * A version of a deck's files. The newest one is offered. Older ones stay for an hour, for running
   * downloads. While the files are being stored, `deck_id` is null.
   */
  market_releases: { id: Generated<number>; deck_id: number | null; created_at: Time };
  /** Packages, covers and the media of previews, in parts, so that no process holds a large one in memory. */
  market_files: { release_id: number; name: string; part: number; content: Buffer };
  market_installs: { account_id: AccountId; deck_id: number; installed_at: Time };
  market_reviews: {
    id: Generated<number>;
    account_id: AccountId;
    deck_id: number;
    rating: number;
    content: string;
    created_at: Time;
  };
  market_reports: {
    id: Generated<number>;
    account_id: AccountId;
    /** The deck may have been removed. */
    deck_id: number;
    deck_name: string;
    reason_type: string;
    description: string;
    /** The language in which its author is notified of the answer. */
    language: Generated<Language>;
    status: Generated<string>;
    handle_note: Generated<string>;
    handled_at: Time | null;
    created_at: Time;
  };
}

/** The name of the package among a deck's files. */
export const packageName = "deck.vpack";

const id = "id integer GENERATED ALWAYS AS IDENTITY PRIMARY KEY";
const ofAccount = "account_id bigint NOT NULL REFERENCES accounts ON DELETE CASCADE";
const ofDeck = "deck_id integer NOT NULL REFERENCES market_decks ON DELETE CASCADE";

export const marketMigrations: Migrations = {
  "1 market": [
    `CREATE TABLE market_categories (
      ${id}, parent_id integer REFERENCES market_categories ON DELETE CASCADE,
      name_zh text NOT NULL, name_en text NOT NULL, emoji text NOT NULL, position integer NOT NULL
    )`,
    `CREATE TABLE market_publishers (
      ${id}, name text NOT NULL UNIQUE, title text NOT NULL, bio text NOT NULL, avatar_url text NOT NULL,
      is_verified boolean NOT NULL
    )`,
    `CREATE TABLE market_decks (
      ${id}, name text NOT NULL, description text NOT NULL,
      category_id integer REFERENCES market_categories ON DELETE SET NULL,
      publisher_id integer REFERENCES market_publishers ON DELETE SET NULL,
      tags text NOT NULL, search text NOT NULL, card_count integer NOT NULL, is_recommended boolean NOT NULL,
      image_url text NOT NULL, preview text NOT NULL, created_at timestamptz NOT NULL,
      learners integer NOT NULL DEFAULT 0, rating_sum integer NOT NULL DEFAULT 0,
      rating_count integer NOT NULL DEFAULT 0
    )`,
    "CREATE INDEX market_decks_hot ON market_decks (learners DESC, id DESC)",
    "CREATE INDEX market_decks_category ON market_decks (category_id)",
    `CREATE TABLE market_files (
      ${ofDeck}, name text NOT NULL, part integer NOT NULL, content bytea NOT NULL,
      PRIMARY KEY (deck_id, name, part)
    )`,
    `CREATE TABLE market_installs (
      ${ofAccount}, ${ofDeck}, installed_at timestamptz NOT NULL, PRIMARY KEY (account_id, deck_id)
    )`,
    `CREATE TABLE market_reviews (
      ${id}, ${ofAccount}, ${ofDeck}, rating integer NOT NULL, content text NOT NULL,
      created_at timestamptz NOT NULL, UNIQUE (deck_id, account_id)
    )`,
    `CREATE TABLE market_reports (
      ${id}, ${ofAccount}, deck_id integer NOT NULL, deck_name text NOT NULL,
      reason_type text NOT NULL, description text NOT NULL,
      status text NOT NULL DEFAULT 'pending', handle_note text NOT NULL DEFAULT '', handled_at timestamptz,
      created_at timestamptz NOT NULL
    )`,
    "CREATE INDEX market_reports_account ON market_reports (account_id)",
  ],
  "2 questions": [
    "ALTER TABLE market_decks ADD question_count integer",
    `CREATE TABLE market_questions (
      ${id}, ${ofDeck}, guid text NOT NULL, ord integer NOT NULL, stem text NOT NULL,
      options text NOT NULL, correct text NOT NULL, explanation text NOT NULL
    )`,
    "CREATE INDEX market_questions_deck ON market_questions (deck_id)",
  ],
  "3 releases": [
    `CREATE TABLE market_releases (
      ${id}, deck_id integer REFERENCES market_decks ON DELETE CASCADE, created_at timestamptz NOT NULL
    )`,
    "CREATE INDEX market_releases_deck ON market_releases (deck_id)",
    "INSERT INTO market_releases (deck_id, created_at) SELECT id, created_at FROM market_decks",
    "ALTER TABLE market_files ADD release_id integer REFERENCES market_releases ON DELETE CASCADE",
    `UPDATE market_files SET release_id = release.id FROM market_releases AS release
      WHERE release.deck_id = market_files.deck_id`,
    // Dropping the column also drops the primary key.
    "ALTER TABLE market_files DROP deck_id, ADD PRIMARY KEY (release_id, name, part)",
    // Packages are compressed already. Without further compression, PostgreSQL can read a piece of a value.
    "ALTER TABLE market_files ALTER content SET STORAGE EXTERNAL",
  ],
  // An early version of the first step did not have this column.
  "4 names in reports": [
    "ALTER TABLE market_reports ADD IF NOT EXISTS deck_name text NOT NULL DEFAULT ''",
    "ALTER TABLE market_reports DROP CONSTRAINT IF EXISTS market_reports_deck_id_fkey",
  ],
  "5 languages": [
    "ALTER TABLE market_decks ADD language text",
    "ALTER TABLE market_publishers ADD name_en text, ADD title_en text, ADD bio_en text",
    "ALTER TABLE market_categories ADD is_for_exams boolean NOT NULL DEFAULT false",
    "UPDATE market_categories SET is_for_exams = true WHERE name_en = 'Exams'",
    "CREATE TABLE market_first_decks (key text PRIMARY KEY)",
  ],
  "6 creators": [
    `ALTER TABLE market_publishers ADD picture bytea, ADD badge text NOT NULL DEFAULT '', ADD badge_en text,
      ADD contact_email text NOT NULL DEFAULT '', ADD website text NOT NULL DEFAULT ''`,
  ],
  // Makes the server generate all questions again, with better code.
  "7 better questions": ["UPDATE market_decks SET question_count = NULL"],
  "8 first decks": ["DROP TABLE market_first_decks"],
  "9 badges of decks": ["ALTER TABLE market_decks ADD badge text NOT NULL DEFAULT '', ADD badge_en text"],
  "10 languages of reports": ["ALTER TABLE market_reports ADD language text NOT NULL DEFAULT 'zh'"],
  "9b better wrong options": ["UPDATE market_decks SET question_count = NULL"],
  // `addDeck` now changes such names. A deck with the old name would not be replaced by a newer version.
  "11 readable names": [
    `UPDATE market_decks SET
      name = replace(name, '::', ' • '),
      search = replace(left(search, length(name)), '::', ' • ') || substr(search, length(name) + 1)
      WHERE name LIKE '%::%'`,
  ],
};
