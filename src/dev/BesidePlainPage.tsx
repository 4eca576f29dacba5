import { cardClasses } from "../features/render/cardNames";
import { needsOwnPage } from "../features/render/needsOwnPage";
import { renderCardSides } from "../features/render/renderCardSides";
import { AnkiCardViewer } from "../features/render/view/AnkiCardViewer";
import { usualStyle } from "./galleryCards";
import { galleryFiles } from "./galleryMedia";
import type { ImportedCard } from "./importedCards";

const addresses = Object.entries(galleryFiles).map(
  ([name, file]) => [name, URL.createObjectURL(file)] as const,
);

/** A card in the app's view, beside the same HTML in a plain page. */
export function BesidePlainPage({ card: [name, html, ownStyle = ""] }: { card: ImportedCard }) {
  const css = usualStyle + ownStyle;
  const formats = { questionFormat: html, answerFormat: "" };
  const sides = renderCardSides({ ...formats, cardOrdinal: 0, fieldValues: new Map() });
  const mode = needsOwnPage({ formats: [html], css, sides }) ? "webview" : "native";
  const withFiles = addresses.reduce((text, [file, address]) => text.replaceAll(file, address), html);
  return (
    <section data-card={name} data-mode={mode} className="mb-8 w-max">
      <h2 className="mb-2 font-bold text-muted text-sm">{name}</h2>
      <div className="flex h-104 gap-3">
        <div data-view="app" className="w-91 shrink-0 overflow-hidden bg-surface">
          <AnkiCardViewer sides={sides} isAnswerSide={false} mode={mode} cardCss={css} />
        </div>
        <div data-view="plain" className="w-91 shrink-0">
          <iframe
            title="A plain page"
            className="size-full"
            srcDoc={`<!doctype html><style>${css}</style><body class="${cardClasses(0).join(" ")}">${withFiles}`}
          />
        </div>
      </div>
    </section>
  );
}
