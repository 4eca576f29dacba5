import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { saveErrorText } from "../../core/db/engine/changeCollection";
import { databaseErrorKind } from "../../core/db/engine/DatabaseError";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { type MarketDeckId, marketDeckDetail } from "../../core/net/contract/market";
import { atom } from "../../core/state/atom";
import { errorText } from "../../core/text/errorText";
import { formatByteSize } from "../../core/text/formatByteSize";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { analysePackage, importPackage } from "../import/read/packageImport";
import { keepCovers } from "./keepCovers";
import type { MarketDeck } from "./MarketDeck";
import { texts } from "./texts";

export interface Installation {
  readonly deckId: MarketDeckId;
  readonly message: Text;
  /** From 0 to 1. `undefined` if the server does not send the size. */
  readonly progress?: number;
}

const runningInstallation = atom<Installation | undefined>(undefined);

/** The running installation. It continues if its page is closed. */
export const installation = atom((get) => get(runningInstallation));

/** Thrown if the server has no package of a deck. The learner reads `text`. */
class NoPackage extends Error {
  constructor(readonly text: Text) {
    super(text.zh);
  }
}

/** In bytes. Larger downloads have to be confirmed, since they may cost money or take long. */
const largeSize = 20 * 1024 * 1024;

/**
 * Downloads a market deck, and imports it. Returns false if the learner declines a large download. A failure
 * leaves nothing behind: the package is only in memory, and the import deletes what it has unpacked.
 */
const downloadAndImport = atom(null, async (get, set, { id, name }: MarketDeck): Promise<boolean> => {
  const report = (message: Text, progress?: number) =>
    set(runningInstallation, { deckId: id, message, progress });
  report(texts.preparing, 0);
  try {
    const client = get(apiClientProvider);
    const database = get(appDatabaseProvider);
    report(texts.fetchingInfo, 0.05);
    const detail = await client.call(marketDeckDetail, { deck_id: id });
    const address = (detail.vpack_url ?? detail.cdn_json_url ?? "").trim();
    if (!address) throw new NoPackage(texts.noPackage(name));
    const size = detail.package_size ?? 0;
    if (size >= largeSize) {
      const isConfirmed = await get(navigatorProvider).confirm({
        title: texts.downloadOf(formatByteSize(size)),
        body: texts.largeDeck(name),
        confirm: texts.download,
      });
      if (!isConfirmed) return false;
    }

    report(texts.downloading);
    const response = await client.open({ method: "GET", path: address });
    const bytes = await response.bytes((received, total) =>
      report(texts.downloading, total && 0.05 + 0.4 * Math.min(received / total, 1)),
    );
    const file = new File([bytes as Uint8Array<ArrayBuffer>], `market_${id}.vpack`);

    report(texts.parsing, 0.45);
    const { packageId } = await database.runJob(
      analysePackage,
      { file, marketName: name },
      { onProgress: (share) => report(texts.parsing, 0.45 + 0.1 * share) },
    );
    report(texts.writing, 0.55);
    await database.runJob(
      importPackage,
      { packageId, policy: "ifNewer", marketDeckId: id },
      { onProgress: (share) => report(texts.writing, 0.55 + 0.45 * share) },
    );
    void set(keepCovers);
    return true;
  } finally {
    set(runningInstallation, undefined);
  }
});

/**
 * Installs a deck, one at a time, and shows the result. `onInstalled` can open the deck and return true. Then
 * the learner sees the deck instead of a message.
 */
export const installLibrary = atom(
  null,
  async (get, set, deck: MarketDeck, onInstalled: () => boolean = () => false) => {
    if (get(runningInstallation)) return AppToast.info(texts.otherInstalling);
    try {
      if ((await set(downloadAndImport, deck)) && !onInstalled())
        AppToast.showSuccess(texts.installed(deck.name));
    } catch (error) {
      AppToast.error(
        databaseErrorKind(error) === "full" ? saveErrorText(error) : texts.installFailed(errorText(error)),
      );
    }
  },
);
