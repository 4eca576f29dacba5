import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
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
  /** From 0 to 1; unknown where the server does not say how much is to come. */
  readonly progress?: number;
}

const running = atom<Installation | undefined>(undefined);

/** The deck that is being installed. It goes on when its page is closed. */
export const installation = atom((get) => get(running));

/** What the learner reads when the server has no package of a deck. */
class NoPackage extends Error {
  constructor(readonly text: Text) {
    super(text.zh);
  }
}

/** From here on, a download may cost somebody money, or a long wait. */
const largeSize = 20 * 1024 * 1024;

/**
 * Brings a deck of the market into the collection. False for whoever would rather not fetch so much. What fails leaves
 * nothing behind: the package only ever lies in memory and where the import unpacks it.
 */
const bringIn = atom(null, async (get, set, { id, name }: MarketDeck): Promise<boolean> => {
  const report = (message: Text, progress?: number) => set(running, { deckId: id, message, progress });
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
      const isWanted = await get(navigatorProvider).confirm({
        title: texts.downloadOf(formatByteSize(size)),
        body: texts.largeDeck(name),
        confirm: texts.download,
      });
      if (!isWanted) return false;
    }

    report(texts.downloading);
    const answer = await client.open({ method: "GET", path: address });
    const bytes = await answer.bytes((received, whole) =>
      report(texts.downloading, whole && 0.05 + 0.4 * Math.min(received / whole, 1)),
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
    set(running, undefined);
  }
});

/**
 * For whoever has asked for a deck, one at a time. They hear how it went, unless `goOn` leads to the deck as soon as it is
 * here: then that is plain to see.
 */
export const installLibrary = atom(
  null,
  async (get, set, deck: MarketDeck, goOn: () => boolean = () => false) => {
    if (get(running)) return AppToast.info(texts.otherInstalling);
    try {
      if ((await set(bringIn, deck)) && !goOn()) AppToast.showSuccess(texts.installed(deck.name));
    } catch (error) {
      AppToast.error(texts.installFailed(errorText(error)));
    }
  },
);
