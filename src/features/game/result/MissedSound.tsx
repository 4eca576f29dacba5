import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { useAtomValue } from "../../../core/state/atom";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { findTokens } from "../../render/AnkiTokenStreamParser";
import { InlineAudio } from "../../render/view/media/InlineAudio";

const soundOfNote = atomFamily((guid: string) =>
  loaded(async (get) => {
    const [note] = await get(appDatabaseProvider).runSelect<{ fields: string }>(
      "SELECT flds AS fields FROM notes WHERE guid = ?",
      [guid],
    );
    return findTokens(note?.fields ?? "")
      .map(({ token }) => token)
      .find((token) => token.kind === "audio");
  }),
);

/** The first sound of a missed card, if the learner has that card. */
export function MissedSound({ noteGuid }: { noteGuid: string }) {
  const { data: token } = useAtomValue(soundOfNote(noteGuid));
  return token ? <InlineAudio token={token} /> : null;
}
