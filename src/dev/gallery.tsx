import { StrictMode, useMemo, useState } from "react";
import { createRoot } from "react-dom/client";
import { useAppearance } from "../app/useAppearance";
import { type AppThemeMode, AppThemeModeNotifier } from "../core/state/AppThemeModeNotifier";
import { ContainerProvider, useAtom } from "../core/state/atom";
import { createContainer } from "../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../core/state/services";
import { ToastHost } from "../core/ui/ToastHost";
import "../core/ui/theme.css";
import { SegmentedSwitch } from "../core/ui/widgets/SegmentedSwitch";
import { needsOwnPage } from "../features/render/needsOwnPage";
import { renderCardSides } from "../features/render/renderCardSides";
import { AnkiCardViewer } from "../features/render/view/AnkiCardViewer";
import type { PickedOptions } from "../features/render/view/media/CardSideContext";
import { ClozeLine } from "../features/render/view/native/ClozeLine";
import { memoryPreferenceStore } from "../platform/PreferenceStore";
import { BesidePlainPage } from "./BesidePlainPage";
import { type GalleryCard, galleryCards } from "./galleryCards";
import { galleryMedia } from "./galleryMedia";
import { importedCards } from "./importedCards";
import { sampleToRender } from "./sampleCards";

// Shows one card of every kind, in the development build at gallery.html. Parameters choose what is shown:
// ?theme=dark&lang=zh&card=cloze, and &tall for cards in full height. ?card=imported shows imported cards
// beside plain pages.
const params = new URLSearchParams(location.search);
const cardFrame = `${params.has("tall") ? "h-200" : "h-104"} overflow-hidden rounded-[1.25rem] border border-line bg-surface shadow-card`;

/** Both sides of a card. The back checks what is typed or chosen on the front. */
function Sides({ card }: { card: GalleryCard }) {
  const [typedAnswer, setTypedAnswer] = useState(card.typedAnswer);
  const [picked, setPicked] = useState<PickedOptions>();
  const sides = useMemo(() => renderCardSides({ ...sampleToRender(card), typedAnswer }), [card, typedAnswer]);
  return (
    <section data-card={card.id} className="mb-8">
      <h2 className="mb-2 font-bold text-muted text-sm">{card.id}</h2>
      <div className="grid gap-3 md:grid-cols-2">
        <div data-side="front" className={cardFrame}>
          <AnkiCardViewer
            {...looksOf(card)}
            sides={sides}
            isAnswerSide={false}
            onTypedAnswer={setTypedAnswer}
            onCheckAnswer={() => {}}
            onOptionSelected={(option) => setPicked({ labels: [option.label], isSettled: true })}
          />
        </div>
        <div data-side="back" className={cardFrame}>
          <AnkiCardViewer {...looksOf(card)} sides={sides} isAnswerSide picked={picked} />
        </div>
      </div>
    </section>
  );
}

function looksOf(card: GalleryCard) {
  const { questionFormat, answerFormat, ...sample } = sampleToRender(card);
  const { css } = card.notetype;
  const isOwnPage =
    card.usesWebView ??
    needsOwnPage({
      formats: [questionFormat, answerFormat],
      css,
      cardOrdinal: card.ord,
      sides: renderCardSides({ questionFormat, answerFormat, ...sample }),
    });
  return {
    cardOrdinal: card.ord,
    mode: isOwnPage ? ("webview" as const) : ("native" as const),
    cardCss: css,
  };
}

/** A card that can be turned. Its sounds play automatically. */
function TurningCard({ card }: { card: GalleryCard }) {
  const [isAnswerSide, setAnswerSide] = useState(false);
  const sides = useMemo(() => renderCardSides(sampleToRender(card)), [card]);
  return (
    <section data-card={`turning-${card.id}`} className="mb-8">
      <button
        type="button"
        className="mb-2 font-bold text-brand"
        onClick={() => setAnswerSide(!isAnswerSide)}
      >
        Turn the card
      </button>
      <div className={cardFrame}>
        <AnkiCardViewer
          {...looksOf(card)}
          sides={sides}
          isAnswerSide={isAnswerSide}
          autoPlay
          onTap={() => setAnswerSide(true)}
        />
      </div>
    </section>
  );
}

function Previews() {
  return (
    <section data-card="previews" className="mb-8">
      <h2 className="mb-2 font-bold text-muted text-sm">Small pictures of cards, for lists</h2>
      <div className="grid grid-cols-3 gap-2">
        {galleryCards
          .filter((card) => !card.id.startsWith("hostile"))
          .map((card) => (
            <div key={card.id} className="h-36 overflow-hidden rounded-2xl border border-line bg-surface">
              <AnkiCardViewer sides={renderCardSides(sampleToRender(card))} isAnswerSide={false} isPreview />
            </div>
          ))}
      </div>
    </section>
  );
}

const themes: AppThemeMode[] = ["light", "dark", "natural"];

function Gallery() {
  useAppearance();
  const [theme, setTheme] = useAtom(AppThemeModeNotifier);
  const only = params.get("card");
  // Malicious cards are only shown if they are chosen.
  const isWanted = (id: string) => (only ? only === id : !id.startsWith("hostile"));
  const turning = galleryCards.filter((card) => ["vocabulary", "beautified"].includes(card.id));
  return (
    <div className="h-full overflow-y-auto p-4">
      <div className="mx-auto max-w-4xl">
        <div className="mb-5">
          <SegmentedSwitch
            label="Theme"
            options={themes.map((value) => ({ value, label: value }))}
            value={theme}
            onChange={setTheme}
          />
        </div>
        {galleryCards.map((card) => isWanted(card.id) && <Sides key={card.id} card={card} />)}
        {turning.map((card) => isWanted(`turning-${card.id}`) && <TurningCard key={card.id} card={card} />)}
        {isWanted("previews") && <Previews />}
        {only === "imported" && importedCards.map((card) => <BesidePlainPage key={card[0]} card={card} />)}
        {isWanted("pieces") && (
          <section data-card="pieces" className="mb-8 flex flex-col gap-4">
            <ClozeLine
              text={"The capital is \uFFF9cloze:act:Canberra\uFFFA, founded in \uFFF9cloze:hint:...\uFFFA."}
            />
          </section>
        )}
      </div>
      <ToastHost />
    </div>
  );
}

const container = createContainer([
  mediaStoreProvider.provide(galleryMedia()),
  preferenceStoreProvider.provide(
    memoryPreferenceStore({
      app_theme_mode: params.get("theme") ?? "light",
      app_locale_lang_code: params.get("lang") ?? "en",
    }),
  ),
]);

createRoot(document.getElementById("root")!).render(
  <StrictMode>
    <ContainerProvider store={container}>
      <Gallery />
    </ContainerProvider>
  </StrictMode>,
);
