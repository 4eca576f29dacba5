import { blob, boolean, dateTime, integer, nullable, type Table, table, text } from "./engine/Table";

export const colTable = table(
  "col",
  {
    id: integer(),
    crt: integer(),
    mod: integer(),
    scm: integer(),
    ver: integer(),
    dty: integer(),
    usn: integer(),
    ls: integer(),
    conf: text(),
    tags: text(),
  },
  ["id"],
);

export const notetypesTable = table(
  "notetypes",
  { id: integer(), name: text(), mtime_secs: integer(), usn: integer(), config: blob() },
  ["id"],
);

export const fieldsTable = table(
  "fields",
  { ntid: integer(), ord: integer(), name: text(), config: blob() },
  ["ntid", "ord"],
);

export const templatesTable = table(
  "templates",
  { ntid: integer(), ord: integer(), name: text(), mtime_secs: integer(), usn: integer(), config: blob() },
  ["ntid", "ord"],
);

export const decksTable = table(
  "decks",
  {
    id: integer(),
    name: text(),
    mtime_secs: integer(),
    usn: integer(),
    common: blob(),
    kind: blob(),
    face: nullable(integer()),
    cover: nullable(text()),
  },
  ["id"],
);

export const deckConfigTable = table(
  "deck_config",
  { id: integer(), name: text(), mtime_secs: integer(), usn: integer(), config: blob() },
  ["id"],
);

const configTable = table("config", { key: text(), usn: integer(), mtime_secs: integer(), val: blob() }, [
  "key",
]);

const tagsTable = table(
  "tags",
  { tag: text(), usn: integer(), collapsed: integer({ default: "0" }), config: nullable(text()) },
  ["tag"],
);

export const notesTable = table(
  "notes",
  {
    id: integer(),
    guid: text(),
    mid: integer(),
    mod: integer(),
    usn: integer(),
    tags: text(),
    flds: text(),
    sfld: text(),
    csum: integer(),
    flags: integer(),
    data: text(),
  },
  ["id"],
);

export const cardsTable = table(
  "cards",
  {
    id: integer(),
    nid: integer(),
    did: integer(),
    ord: integer(),
    mod: integer(),
    usn: integer(),
    type: integer(),
    queue: integer(),
    due: integer(),
    ivl: integer(),
    factor: integer(),
    reps: integer(),
    lapses: integer(),
    left: integer(),
    odue: integer(),
    odid: integer(),
    flags: integer(),
    data: text(),
  },
  ["id"],
);

export const revlogTable = table(
  "revlog",
  {
    id: integer(),
    cid: integer(),
    usn: integer({ default: "-1" }),
    ease: integer(),
    ivl: integer(),
    last_ivl: integer(),
    factor: integer({ default: "0" }),
    time: integer({ default: "0" }),
    type: integer({ default: "0" }),
    /** The learner continued after reaching the daily goal. The daily limits do not count this review. */
    is_extra: boolean({ default: "0" }),
  },
  ["id"],
);

const gravesTable = table("graves", { oid: integer(), type: integer(), usn: integer({ default: "-1" }) }, [
  "oid",
  "type",
]);

const mediaTable = table(
  "media",
  {
    fname: text(),
    csum: nullable(text()),
    mtime: integer({ default: "0" }),
    dirty: integer({ default: "1" }),
    usn: nullable(integer({ default: "-1" })),
    size: nullable(integer({ default: "0" })),
  },
  ["fname"],
);

export const userNotesTable = table(
  "user_notes",
  {
    id: integer({ autoIncrement: true }),
    nid: integer(),
    content: text(),
    created_at: integer(),
    updated_at: integer(),
  },
  ["id"],
);

export const noteAiExpansionsTable = table(
  "note_ai_expansions",
  {
    note_id: integer(),
    prompt_id: text(),
    prompt_name: text(),
    tone: text({ default: "'sky'" }),
    content: text(),
    created_at: dateTime(),
    updated_at: dateTime(),
  },
  ["note_id", "prompt_id"],
);

export const aiChatSessionsTable = table(
  "ai_chat_sessions",
  {
    id: text(),
    note_id: integer(),
    prompt_id: nullable(text()),
    title: text({ default: "'AI 学习对话'" }),
    created_at: dateTime(),
    updated_at: dateTime(),
  },
  ["id"],
);

export const aiChatMessagesTable = table(
  "ai_chat_messages",
  { id: text(), session_id: text(), role: text(), content: text(), created_at: dateTime() },
  ["id"],
);

export const aiPromptsTable = table(
  "ai_prompts",
  {
    id: text(),
    scope_type: text({ default: "'notetype'" }),
    target_id: text({ default: "'0'" }),
    name: text(),
    prompt_template: text(),
    type: text({ default: "'single'" }),
    chain_config: nullable(text()),
    tone: text({ default: "'teal'" }),
    show_position: text({ default: "'none'" }),
    auto_execute: boolean({ default: "0" }),
    is_suggested: boolean({ default: "0" }),
    sort_order: integer({ default: "0" }),
    created_at: dateTime(),
    updated_at: dateTime(),
  },
  ["id"],
);

export const templateBeautifyConfigsTable = table(
  "template_beautify_configs",
  {
    ntid: integer(),
    ord: integer(),
    template_id: nullable(integer()),
    is_enabled: boolean({ default: "1" }),
    qfmt: text(),
    afmt: text(),
    css: text({ default: "''" }),
    orig_qfmt: nullable(text()),
    orig_afmt: nullable(text()),
    orig_css: nullable(text()),
    render_engine: text({ default: "'webview'" }),
    created_at: integer(),
    updated_at: integer(),
  },
  ["ntid", "ord"],
);

/** The market deck that a deck was downloaded from. */
export const deckMarketLinkTable = table(
  "deck_market_link",
  { deck_id: integer(), market_deck_id: integer() },
  ["deck_id"],
);

export const allTables: readonly Table[] = [
  colTable,
  notetypesTable,
  fieldsTable,
  templatesTable,
  decksTable,
  deckConfigTable,
  configTable,
  tagsTable,
  notesTable,
  cardsTable,
  revlogTable,
  gravesTable,
  mediaTable,
  userNotesTable,
  noteAiExpansionsTable,
  aiChatSessionsTable,
  aiChatMessagesTable,
  aiPromptsTable,
  templateBeautifyConfigsTable,
  deckMarketLinkTable,
];
