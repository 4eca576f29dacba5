import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { collectionWrite } from "../../core/db/collectionWrite";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { Outcome } from "../../core/db/engine/changeCollection";
import type { NotetypeId } from "../../core/db/ids";
import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import {
  AnkiNotetypeRepository,
  type TemplateEdit,
  type TemplatePlace,
  whyNoMoreTemplates,
  whyTemplateStays,
} from "../../core/db/notetypes/AnkiNotetypeRepository";
import { countEmptiedCards, findNotesWithoutCard } from "../../core/db/notetypes/emptyQuestions";
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../core/ui/showOutcome";
import { lookOf, readLooks, removeLook } from "../cards/templateLooks";
import { notetypeDisplayName, templateDisplayName } from "../notetypes/notetypeDisplayName";
import { notetypeEditPage, templateEditPage } from "../notetypes/pages";
import { texts } from "./texts";

const storeTemplate = collectionWrite(AnkiNotetypeRepository.saveTemplate);
const makeCards = collectionWrite(AnkiNotetypeRepository.makeCards);
const removeTemplate = collectionWrite(AnkiNotetypeRepository.deleteTemplate, { makesRoom: true });

const lookQuestion = {
  title: texts.hiddenByLook,
  body: texts.hiddenByLookBody,
  refuse: texts.keepLook,
  confirm: texts.takeLookOff,
};

interface TemplateToSave extends TemplateEdit {
  /** Keeps the AI look, which hides the change in study sessions. */
  readonly keepsLook?: boolean;
}

/** Saves a template. Returns `undefined` if the learner does not confirm the effects on their cards. */
export const saveTemplate = atom(
  null,
  async (
    get,
    set,
    { keepsLook = false, ...edit }: TemplateToSave,
  ): Promise<Outcome<AnkiTemplate> | undefined> => {
    const database = get(appDatabaseProvider);
    const navigator = get(navigatorProvider);
    const notetype = await AnkiNotetypeRepository.getNotetypeById(database, edit.notetypeId);
    const before = notetype?.tmpls.find(({ ord }) => ord === edit.ord);
    const place = before && { notetypeId: edit.notetypeId, ord: before.ord };
    const emptied = notetype && before ? await emptiedBy(edit, { notetype, reader: database }) : 0;
    const isSure =
      emptied === 0 ||
      (await navigator.confirm({
        title: texts.emptiesFronts,
        body: texts.emptiesFrontsBody(emptied),
        confirm: commonTexts.save,
        danger: true,
      }));
    if (!isSure) return undefined;
    const isChanged = place && !keepsLook && !isSameText(before, edit);
    const isHidden = isChanged && lookOf(await readLooks(database), place) !== undefined;
    // The AI look would hide the change.
    const takesOffLook = isHidden ? await navigator.ask(lookQuestion) : false;
    if (takesOffLook === undefined) return undefined;
    const outcome = await set(storeTemplate, edit);
    if (!outcome.ok) return outcome;
    if (place && takesOffLook) await set(removeLook, place);
    AppToast.showSuccess(texts.templateSaved);
    if (edit.ord === undefined)
      await set(offerCards, { notetypeId: edit.notetypeId, ord: outcome.value.ord });
    return outcome;
  },
);

export const isSameText = (
  one: Pick<AnkiTemplate, "qfmt" | "afmt">,
  other: Pick<AnkiTemplate, "qfmt" | "afmt">,
) => one.qfmt === other.qfmt && one.afmt === other.afmt;

function emptiedBy(
  { ord, qfmt }: TemplateEdit,
  { notetype, reader }: { notetype: AnkiNotetype; reader: CollectionReader },
): Promise<number> {
  const tmpls = notetype.tmpls.map((each) => (each.ord === ord ? { ...each, qfmt } : each));
  return countEmptiedCards(reader, notetype, { flds: notetype.flds, tmpls });
}

/** Offers to create the cards of a new template for existing notes. New notes get them anyway. */
export const offerCards = atom(null, async (get, set, place: TemplatePlace) => {
  const database = get(appDatabaseProvider);
  const notetype = await AnkiNotetypeRepository.getNotetypeById(database, place.notetypeId);
  const template = notetype?.tmpls.find(({ ord }) => ord === place.ord);
  if (!notetype || !template) return;
  const { length: count } = await findNotesWithoutCard(database, notetype, template);
  if (count === 0) return;
  const isWanted = await get(navigatorProvider).confirm({
    title: texts.existingNotes,
    body: texts.existingNotesBody(count),
    confirm: texts.makeCards(count),
  });
  if (!isWanted) return;
  const outcome = await set(makeCards, place);
  if (outcome.ok) AppToast.showSuccess(texts.cardsMade(outcome.value));
  else AppToast.error(outcome.error);
});

interface TemplateToDelete {
  notetype: AnkiNotetype;
  template: AnkiTemplate;
}

/** Deletes a template with its cards, after a confirmation. Returns whether it was deleted. */
export const deleteTemplate = atom(
  null,
  async (get, set, { notetype, template }: TemplateToDelete): Promise<boolean> => {
    const refusal = whyTemplateStays(notetype, template);
    if (refusal) {
      AppToast.warning(refusal);
      return false;
    }
    const place = { notetypeId: notetype.id, ord: template.ord };
    const cards = await AnkiNotetypeRepository.countCards(
      get(appDatabaseProvider),
      notetype.id,
      template.ord,
    );
    const isSure = await get(navigatorProvider).confirm({
      title: texts.deleteTemplate,
      body: texts.reallyDeleteTemplate(templateDisplayName(notetype, template), cards),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (!isSure) return false;
    return showOutcome(await set(removeTemplate, place), texts.templateDeleted);
  },
);

/**
 * Creates a template in the given note type, or else in the learner's newest one. If they have none, it is
 * created first. Returns whether the template was saved.
 */
export const startTemplate = atom(null, async (get, _set, notetypeId?: NotetypeId): Promise<boolean> => {
  const navigator = get(navigatorProvider);
  const notetypes = get(notetypeListProvider).data ?? [];
  const canHaveMore = (notetype: AnkiNotetype) =>
    !notetype.preventDeletion && whyNoMoreTemplates(notetype) === undefined;
  const target = notetypes.find(({ id }) => id === notetypeId) ?? notetypes.find(canHaveMore);
  if (target && !target.preventDeletion) {
    const refusal = whyNoMoreTemplates(target);
    if (refusal) AppToast.warning(refusal);
    return !refusal && !!(await navigator.push(templateEditPage, { notetypeId: target.id }));
  }
  const isWanted = await navigator.confirm({
    title: texts.needsOwnType,
    body: texts.needsOwnTypeBody,
    confirm: texts.newNotetype,
  });
  const made = isWanted && (await navigator.push(notetypeEditPage, {}));
  return !!made && !!(await navigator.push(templateEditPage, { notetypeId: made }));
});

/** Whether a new template can be added to a note type. For built-in ones, the learner must confirm. */
export const agreeOnNotetype = atom(null, async (get, _set, notetype: AnkiNotetype): Promise<boolean> => {
  const refusal = whyNoMoreTemplates(notetype);
  if (refusal) AppToast.warning(refusal);
  if (refusal || !notetype.preventDeletion) return !refusal;
  return get(navigatorProvider).confirm({
    title: texts.addToBuiltIn,
    body: texts.addToBuiltInBody(notetypeDisplayName(notetype)),
    confirm: texts.addIt,
  });
});
