import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { collectionWrite } from "../../../core/db/collectionWrite";
import { type Outcome, outcomeOf } from "../../../core/db/engine/changeCollection";
import type { NotetypeId } from "../../../core/db/ids";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository, type NotetypeEdit } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { updateNotetype } from "../../../core/db/notetypes/notetypeJobs";
import { countNotesOf, type OnProgress } from "../../../core/db/notetypes/remapNotes";
import { atom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { commonTexts } from "../../../core/ui/commonTexts";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { showOutcome } from "../../../core/ui/showOutcome";
import { offerCards } from "../../templates/templateActions";
import { notetypeDisplayName } from "../notetypeDisplayName";
import {
  isMoreThan,
  type Losses,
  lossesOf,
  type NotetypeForm,
  newNotetype,
  notetypeEdit,
} from "./notetypeForm";
import { texts } from "./texts";

interface EditToStore {
  edit: NotetypeEdit;
  onProgress?: OnProgress;
}

export const saveNotetypeEdit = atom(
  null,
  (get, _set, { edit, onProgress }: EditToStore): Promise<Outcome<AnkiNotetype>> => {
    const timed = { ...edit, now: get(clockProvider).now() };
    return outcomeOf(get(appDatabaseProvider).runJob(updateNotetype, timed, { onProgress }));
  },
);

const addNotetype = collectionWrite((transaction, { form, now }: { form: NotetypeForm; now: number }) =>
  AnkiNotetypeRepository.addNotetype(transaction, newNotetype(form, now), { now }),
);

const removeNotetype = collectionWrite(
  (transaction, { id }: { id: NotetypeId }) => AnkiNotetypeRepository.deleteNotetype(transaction, id),
  { makesRoom: true },
);

interface FormToSave {
  form: NotetypeForm;
  /** The losses to which the learner has already agreed. */
  agreedLosses?: Losses;
  onProgress?: OnProgress;
}

/** Saves the form. Returns `undefined` if the learner does not agree to losing texts or cards. */
export const saveNotetypeForm = atom(
  null,
  async (
    get,
    set,
    { form, agreedLosses, onProgress }: FormToSave,
  ): Promise<Outcome<AnkiNotetype> | undefined> => {
    const { before } = form;
    if (!before) return set(addNotetype, { form });
    const losses = await lossesOf(get(appDatabaseProvider), form);
    const isSure =
      !isMoreThan(losses, agreedLosses) ||
      (await get(navigatorProvider).confirm({
        title: texts.confirmLosses,
        body: texts.losses(losses),
        confirm: texts.saveAnyway,
        danger: true,
      }));
    if (!isSure) return undefined;
    const outcome = await set(saveNotetypeEdit, { edit: notetypeEdit({ ...form, before }), onProgress });
    if (outcome.ok && outcome.value.type === 0)
      for (const { ord } of outcome.value.tmpls)
        if (!before.tmpls.some((template) => template.ord === ord))
          await set(offerCards, { notetypeId: before.id, ord });
    return outcome;
  },
);

/** Deletes a note type with its notes and cards, after a confirmation. Returns whether it was deleted. */
export const deleteNotetype = atom(null, async (get, set, notetype: AnkiNotetype): Promise<boolean> => {
  const { id } = notetype;
  const name = notetypeDisplayName(notetype);
  const database = get(appDatabaseProvider);
  const [notes, cards] = await Promise.all([
    countNotesOf(database, id),
    AnkiNotetypeRepository.countCards(database, id),
  ]);
  const isSure = await get(navigatorProvider).confirm({
    title: texts.deleteNotetype,
    body: notes > 0 ? texts.reallyDeleteNotetype(name, notes, cards) : texts.reallyDeleteUnused(name),
    confirm: commonTexts.delete,
    danger: true,
  });
  if (!isSure) return false;
  return showOutcome(await set(removeNotetype, { id }), texts.notetypeDeleted);
});
