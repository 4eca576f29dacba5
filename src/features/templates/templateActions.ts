import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { collectionWrite } from "../../core/db/collectionWrite";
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
import { notetypeListProvider } from "../../core/db/notetypes/notetypeListProvider";
import { countNotesOf } from "../../core/db/notetypes/remapNotes";
import { atom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { notetypeEditPage, templateEditPage } from "../notetypes/pages";
import { texts } from "./texts";

const storeTemplate = collectionWrite(AnkiNotetypeRepository.saveTemplate);
const makeCards = collectionWrite(AnkiNotetypeRepository.makeCards);
const removeTemplate = collectionWrite(AnkiNotetypeRepository.deleteTemplate);

export const saveTemplate = atom(
  null,
  async (_get, set, edit: TemplateEdit): Promise<Outcome<AnkiTemplate>> => {
    const outcome = await set(storeTemplate, edit);
    if (!outcome.ok) return outcome;
    AppToast.showSuccess(texts.templateSaved);
    if (edit.ord === undefined)
      await set(offerCards, { notetypeId: edit.notetypeId, ord: outcome.value.ord });
    return outcome;
  },
);

/** A new template makes cards for new notes. Those that are there already get them if the learner wants it. */
const offerCards = atom(null, async (get, set, place: TemplatePlace) => {
  const count = await countNotesOf(get(appDatabaseProvider), place.notetypeId);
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

/** Deletes a template with its cards, if that may be and the learner is sure. True when it is gone. */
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
      body: texts.reallyDeleteTemplate(template.name, cards),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (!isSure) return false;
    const outcome = await set(removeTemplate, place);
    if (outcome.ok) AppToast.showSuccess(texts.templateDeleted);
    else AppToast.error(outcome.error);
    return outcome.ok;
  },
);

/** Begins a template, in the learner's newest own note type unless one is given; where there is none, one is made first. */
export const startTemplate = atom(null, async (get, _set, given?: NotetypeId): Promise<void> => {
  const navigator = get(navigatorProvider);
  const notetypes = get(notetypeListProvider).data ?? [];
  const canHaveMore = (notetype: AnkiNotetype) =>
    !notetype.preventDeletion && whyNoMoreTemplates(notetype) === undefined;
  const target = notetypes.find(({ id }) => id === given) ?? notetypes.find(canHaveMore);
  if (target && !target.preventDeletion) {
    const refusal = whyNoMoreTemplates(target);
    if (refusal) AppToast.warning(refusal);
    else await navigator.push(templateEditPage, { notetypeId: target.id });
    return;
  }
  const isWanted = await navigator.confirm({
    title: texts.needsOwnType,
    body: texts.needsOwnTypeBody,
    confirm: texts.newNotetype,
  });
  const made = isWanted && (await navigator.push(notetypeEditPage, {}));
  if (made) await navigator.push(templateEditPage, { notetypeId: made });
});
