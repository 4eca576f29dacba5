import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  isOwnPart,
  newPartId,
} from "../../../core/db/notetypes/AnkiNotetype";
import { renameFieldsInTemplates } from "../../../core/db/notetypes/renameFieldsInTemplates";

type Part = AnkiNoteField | AnkiTemplate;
type Likeness<Of extends Part> = (theirs: Of, own: Of) => boolean;

export const findPart = <Of extends Part>(parts: readonly Of[], { id }: Part) =>
  parts.find((part) => part.id === id);

/**
 * Gives ids to the fields and templates that have none, or that of another one. Without `now`, it returns the same
 * ones each time.
 */
export function withIds(notetype: AnkiNotetype, now = 0): AnkiNotetype {
  // Negative, because `isOwnPart` recognizes the learner's by their ids.
  const withId = <Of extends Part>(part: Of, _index: number, parts: readonly Of[]): Of =>
    part.id && findPart(parts, part) === part ? part : { ...part, id: -1 - newPartId(now, part.ord) };
  return { ...notetype, flds: notetype.flds.map(withId), tmpls: notetype.tmpls.map(withId) };
}

/**
 * Returns the version that was imported last. Earlier versions of the app did not store it. Then, if the learner has
 * changed the note type after its author, each difference counts as the learner's change. Otherwise, none does.
 */
export function lastVersion(own: AnkiNotetype, theirs = own): AnkiNotetype {
  if (own.imported) return ankiNotetypeJson.read(own.imported);
  const guess = own.preventDeletion || own.mtimeSecs <= theirs.mtimeSecs ? own : theirs;
  const select = <Of extends Part>(parts: readonly Of[], guessedParts: readonly Of[]) =>
    parts.filter((part) => !isOwnPart(part)).map((part) => findPart(guessedParts, part) ?? part);
  // The style counts as the author's: a learner can only replace it by that of another note type.
  const { css } = own;
  return { ...guess, css, flds: select(own.flds, guess.flds), tmpls: select(own.tmpls, guess.tmpls) };
}

/**
 * Gives the fields and templates of a package's note type the ids that they have in the collection, also if the
 * author has moved, renamed or rewritten them.
 */
export function withIdsOf(
  own: AnkiNotetype,
  theirs: AnkiNotetype,
  hasSameTexts: Likeness<AnkiNoteField>,
): AnkiNotetype {
  const last = lastVersion(own);
  // If the author has changed names or their order, two fields may have swapped names. Comparing texts takes longer.
  const hasSameNames = theirs.flds.every((field, position) => field.name === last.flds[position]?.name);
  const flds = matchParts(theirs.flds, last.flds, [
    hasSameId,
    (one, other) => hasSameName(one, other) && (hasSameNames || hasSameTexts(one, other)),
    hasSameTexts,
    hasSameName,
  ]);
  const tmpls = matchParts(templatesFor(last.flds, { ...theirs, flds }), last.tmpls, [
    hasSameId,
    (one, other) => sidesOf(one) === sidesOf(other),
    // The author may have changed the answer, or renamed a field in it that the learner has deleted.
    (one, other) => normalised(one.qfmt) === normalised(other.qfmt),
    hasSameName,
    // In earlier versions of the app, the learner's own templates had no ids. Cloze types have only one template.
    (one, other) => (own.imported !== undefined || own.type === 1) && one.ord === other.ord,
  ]);
  return { ...theirs, flds, tmpls: theirs.tmpls.map((one, index) => ({ ...one, id: tmpls[index]!.id })) };
}

/** Gives each part the id of the one that is most like it. The most reliable likeness comes first. */
function matchParts<Of extends Part>(
  theirs: readonly Of[],
  last: readonly Of[],
  likenesses: readonly Likeness<Of>[],
): Of[] {
  const matches = new Map<Of, Of>();
  const free = new Set(last);
  for (const isAlike of likenesses)
    for (const part of theirs) {
      const match = matches.has(part) ? undefined : [...free].find((each) => isAlike(part, each));
      if (!match) continue;
      matches.set(part, match);
      free.delete(match);
    }
  return theirs.map((part) => ({ ...part, id: (matches.get(part) ?? part).id }));
}

const hasSameId = (one: Part, other: Part) => one.id === other.id;
const hasSameName = (one: Part, other: Part) => one.name === other.name;
export const sidesOf = ({ qfmt, afmt }: AnkiTemplate) => [qfmt, afmt].map(normalised).join("\0");
export const normalised = (text: string) => text.replaceAll("\r\n", "\n").trim();

/** Returns the templates of a version, with the names that its fields have in another one. */
function templatesFor(fields: readonly AnkiNoteField[], { flds, tmpls }: AnkiNotetype): AnkiTemplate[] {
  const names = flds.map((field) => [field.name, (findPart(fields, field) ?? field).name] as const);
  return renameFieldsInTemplates(tmpls, new Map(names.filter(([before, after]) => before !== after)));
}

/**
 * Returns the author's new version with everything that the learner has changed since the last one. What the author
 * has deleted stays. The fields and templates of `theirs` have the ids of `own`.
 */
export function mergeVersions(own: AnkiNotetype, theirs: AnkiNotetype): AnkiNotetype {
  const last = lastVersion(own, theirs);
  const flds = mergeParts(own.flds, last.flds, theirs.flds)
    // The author may add a field with the name of one of the learner's.
    .map((field, index, all) =>
      all.findIndex(({ name }) => name === field.name) < index
        ? { ...field, name: `${field.name} ${index + 1}` }
        : field,
    )
    .sort((one, other) => one.ord - other.ord)
    .map((field, ord) => ({ ...field, ord }));
  const tmpls = mergeParts(templatesFor(flds, own), templatesFor(flds, last), templatesFor(flds, theirs));
  // Cards refer to their template by its number, so it never changes.
  const lastOrd = Math.max(...own.tmpls.map(({ ord }) => ord));
  return {
    ...withChanges(own, last, theirs),
    id: own.id,
    originalId: own.originalId,
    sortf: Math.max(
      0,
      flds.findIndex(({ id }) => id === own.flds[own.sortf]?.id),
    ),
    flds,
    tmpls: tmpls.map((one, index) => ({
      ...one,
      ord: own.tmpls[index]?.ord ?? lastOrd + 1 + index - own.tmpls.length,
    })),
    imported: ankiNotetypeJson.write({
      ...theirs,
      flds: [...theirs.flds, ...deletedParts(last.flds, theirs.flds)],
      // The names of templates are often just numbers, which their author uses again.
      tmpls: [
        ...theirs.tmpls,
        ...deletedParts(last.tmpls, theirs.tmpls).map((one) => ({ ...one, name: "", ord: -1 })),
      ],
    }),
  };
}

/** What their author has deleted stays here, and may be restored. */
const deletedParts = <Of extends Part>(last: readonly Of[], theirs: readonly Of[]) =>
  last.filter((part) => !findPart(theirs, part));

function mergeParts<Of extends Part>(own: readonly Of[], last: readonly Of[], theirs: readonly Of[]): Of[] {
  const isNew = (part: Of) => !findPart(own, part) && !findPart(last, part);
  return [
    ...own.map((part) => withChanges(part, findPart(last, part) ?? part, findPart(theirs, part) ?? part)),
    ...theirs.filter(isNew),
  ];
}

/** Returns `theirs` with all members that differ between the other two. */
function withChanges<Of extends object>(own: Of, last: Of, theirs: Of): Of {
  const textOf = (version: Of, key: string) => JSON.stringify(version[key as keyof Of]);
  const changes = Object.entries(own).filter(([key]) => textOf(own, key) !== textOf(last, key));
  return { ...theirs, ...Object.fromEntries(changes) };
}
