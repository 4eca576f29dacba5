import { useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import { useAppearance } from "../app/useAppearance";
import { connectDatabase } from "../core/db/setup/connectDatabase";
import { ContainerProvider } from "../core/state/atom";
import { createContainer } from "../core/state/createContainer";
import { mediaStoreProvider, preferenceStoreProvider } from "../core/state/services";
import "../core/ui/theme.css";
import { DailyCardItem } from "../features/cards/DailyCardItem";
import { readCardParts } from "../features/cards/readCardParts";
import { StudyFlipCard } from "../features/cards/StudyFlipCard";
import { deviceMediaStore } from "../platform/MediaStore";
import { memoryPreferenceStore } from "../platform/PreferenceStore";

const wishes = new URLSearchParams(location.search);
const dark = wishes.get("theme") === "dark";
const media = deviceMediaStore();
const database = connectDatabase(
  () => new Worker(new URL("../app/collectionWorker.ts", import.meta.url), { type: "module" }),
);
(window as any).select = (sql: string, params: any[] = []) => database.runSelect(sql, params);

function Plain({ item, side }: { item: DailyCardItem; side: "questionHtml" | "answerHtml" }) {
  const [doc, setDoc] = useState("");
  useEffect(() => {
    void (async () => {
      let html = item.rendered[side]
        .replace(/\[sound:[^\]]*\]/g, "▶️")
        .replace(/\[anki:tts[^\]]*\].*?\[\/anki:tts\]/g, "▶️");
      for (const [, src] of html.matchAll(/<img[^>]*src=["']?([^"'> ]+)/g)) {
        const file = await media.read(decodeURIComponent(src!)).catch(() => undefined);
        if (file) html = html.replaceAll(src!, URL.createObjectURL(file));
      }
      setDoc(
        `<!doctype html><meta name=viewport content="width=device-width"><html class="${dark ? "night-mode nightMode" : ""}"><style>body{margin:20px;overflow-wrap:break-word;${dark ? "background:#2c2c2c;color:#fff" : ""}}img{max-width:100%;max-height:95vh}</style><style>${item.css}</style><body class="card card${item.card.ord + 1} ${dark ? "nightMode night_mode" : ""}"><div id=qa>${html}</div>`,
      );
    })();
  }, [item, side]);
  return <iframe title="plain" srcDoc={doc} style={{ width: 358, height: 530, border: "1px solid #888" }} />;
}

function Page() {
  useAppearance();
  const [items, setItems] = useState<DailyCardItem[]>([]);
  (window as any).show = async (ids: number[]) => {
    const parts = await readCardParts(database as any, ids as any);
    setItems(parts.map((each) => new DailyCardItem(each)));
    return parts
      .map((each) => new DailyCardItem(each))
      .map((item) => `${item.usesWebView ? "page" : "native"} ${item.notetype.name}`);
  };
  (window as any).prepare = async (ids: number[]) => {
    (window as any).parts = await readCardParts(database as any, ids as any);
  };
  (window as any).clearCards = () => {
    flushSync(() => setItems([]));
    document.body.offsetHeight;
  };
  (window as any).drawCards = (hasCss: boolean) => {
    const fresh = (window as any).parts.map(
      (each: any) => new DailyCardItem(hasCss ? each : { ...each, notetype: { ...each.notetype, css: "" } }),
    );
    flushSync(() => setItems(fresh));
    document.body.offsetHeight;
  };
  (window as any).sides = async (ids: number[]) =>
    (await readCardParts(database as any, ids as any))
      .map((each) => new DailyCardItem(each))
      .map((item) => ({
        css: item.css,
        ...item.rendered,
        answerTokens: undefined,
        questionTokens: undefined,
      }));
  return (
    <div className="flex flex-col gap-2 bg-page p-2">
      {items.map((item) => (
        <div key={item.card.id} data-row className="flex gap-2">
          {[false, true].map((isBack) => (
            <div key={String(isBack)} className="h-[530px] w-[358px] shrink-0">
              <StudyFlipCard item={item} isFlipped={isBack} hasAnswerBar />
            </div>
          ))}
          {!wishes.has("bare") &&
            (["questionHtml", "answerHtml"] as const).map((side) => (
              <Plain key={side} item={item} side={side} />
            ))}
        </div>
      ))}
    </div>
  );
}

const container = createContainer([
  mediaStoreProvider.provide(media),
  preferenceStoreProvider.provide(
    memoryPreferenceStore({
      app_theme_mode: wishes.get("theme") ?? "light",
      app_font_scale: 1,
      app_locale_lang_code: wishes.get("lang") ?? "en",
    }),
  ),
]);
createRoot(document.getElementById("root")!).render(
  <ContainerProvider store={container}>
    <Page />
  </ContainerProvider>,
);
