import { useEffect } from "react";
import DocumentIcon from "~icons/material-symbols/description-outline-rounded";
import TextIcon from "~icons/material-symbols/edit-note-rounded";
import PhotoIcon from "~icons/material-symbols/photo-camera-outline-rounded";
import type { DeckId } from "../../../core/db/ids";
import { maxAiRequestLength } from "../../../core/net/contract/ai";
import { useAtom, useAtomValue, useSetAtom, useStore } from "../../../core/state/atom";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { classes } from "../../../core/ui/classes";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useClosePage } from "../../../core/ui/navigator/useClosePage";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { DocumentSource } from "../documents/DocumentSource";
import { documentProvider } from "../documents/documentProvider";
import { textOfChunks, tickedChunks } from "../documents/LearnerDocument";
import { texts as documentTexts } from "../documents/texts";
import { GemBalance } from "../GemBalance";
import { aiCardPreviewPage } from "../pages";
import { texts as aiTexts } from "../texts";
import { countFor, fittingCount } from "./cardCount";
import { type CardSource, cardSourceProvider } from "./cardSource";
import { DictateTool } from "./DictateTool";
import { draftBatchProvider } from "./draftBatch";
import { GeneratePanel } from "./GeneratePanel";
import { dropStoredDrafts, generationProvider, resumeDrafts } from "./generateDrafts";
import { OwnTextTick } from "./OwnTextTick";
import { PhotoSource } from "./PhotoSource";
import { SourceTextBox } from "./SourceTextBox";
import { photoTextProvider, type SourceMode, sourceModeProvider, typedTextProvider } from "./sourceTexts";
import { startGeneration } from "./startGeneration";
import { texts } from "./texts";
import { useCardPlan } from "./useCardPlan";
import { useIsShown } from "./useIsShown";

const missingSourceTexts: Record<SourceMode, Text> = {
  text: texts.needsText,
  photo: texts.needsPhoto,
  document: documentTexts.needsChunks,
};

/** Makes cards from typed text, a photo or a document. */
export function AiSmartCardPage({ deckId }: { deckId?: DeckId }) {
  const say = useText();
  const navigator = useNavigator();
  const store = useStore();
  const close = useClosePage<boolean>();
  const [mode, setMode] = useAtom(sourceModeProvider);
  const [typedText, setTypedText] = useAtom(typedTextProvider);
  const source = useAtomValue(cardSourceProvider);
  const generation = useAtomValue(generationProvider);
  const generate = useSetAtom(startGeneration);
  const dropStored = useSetAtom(dropStoredDrafts);
  useOnOpen(() => void dropStored());
  const resume = useSetAtom(resumeDrafts);
  useEffect(() => void resume(), [resume]);
  const isShown = useIsShown();
  const { scene, changeScene, count, setCount } = useCardPlan(mode);

  const openDrafts = async () => {
    if (!(await navigator.push(aiCardPreviewPage, { deckId }))) return;
    const document = mode === "document" && store.get(documentProvider);
    // Stays open while the document has more selected chunks.
    if (!document || tickedChunks(document).length === 0) close(true);
  };
  const start = async () => {
    if (!source.text) return AppToast.error(missingSourceTexts[mode]);
    if (source.text.length > maxAiRequestLength) return AppToast.error(texts.tooLong(maxAiRequestLength));
    await makeCards(source);
  };
  const writtenText = () => `${store.get(typedTextProvider)}\n${store.get(photoTextProvider)}`;
  const makeCards = async ({ text, chunks }: CardSource) => {
    const chunkIds = chunks.map(({ id }) => id);
    const request = { source: text, count: countFor(count, text.length, chunks.length), chunkIds, deckId };
    const textBefore = writtenText();
    if (!(await generate(request))) return;
    // If the learner has left the page, opened a sheet or written more meanwhile, the drafts wait. Opening them
    // would stop a dictation, or swallow what is being typed.
    const isOnTop = navigator.getLayers().findLast(({ isOpen }) => isOpen)?.kind === "page";
    if (isShown.current && isOnTop && writtenText() === textBefore) await openDrafts();
  };

  return (
    <Page
      title={say(aiTexts.aiCards)}
      actions={<GemBalance />}
      // The text field takes the remaining height. A list of chunks scrolls.
      isFilled={mode !== "document"}
      view={mode}
      subheader={
        <SegmentedSwitch
          label={say(texts.modes)}
          value={mode}
          onChange={setMode}
          options={[
            { value: "text", label: say(texts.textMode), icon: <TextIcon /> },
            { value: "photo", label: say(texts.photoMode), icon: <PhotoIcon /> },
            { value: "document", label: say(texts.documentMode), icon: <DocumentIcon /> },
          ]}
        />
      }
      footer={
        <>
          {mode === "document" && source.text && (
            <p className="mb-2 px-1 text-center text-muted text-xs">
              {say(documentTexts.portion({ ...source, now: source.chunks.length }))}
            </p>
          )}
          <GeneratePanel
            scene={scene}
            onSceneTap={changeScene}
            count={count}
            fitting={fittingCount(source.text.length, source.chunks.length)}
            onCountChanged={setCount}
            isReady={mode === "document" ? source.chunks.length > 0 : source.text !== ""}
            isRunning={generation !== undefined}
            onGenerate={start}
            onCancel={() => generation?.cancel()}
          />
        </>
      }
    >
      <div
        className={classes(
          "flex flex-col gap-3",
          mode !== "document" && "h-full min-h-56 beside-keyboard:min-h-32",
        )}
      >
        <WaitingDrafts onOpen={openDrafts} />
        {mode === "text" && (
          <SourceTextBox value={typedText} onChange={setTypedText} hint={say(texts.textHint)}>
            <DictateTool />
          </SourceTextBox>
        )}
        {mode === "photo" && <PhotoSource />}
        {mode === "document" && (
          <DocumentSource
            isBusy={generation !== undefined}
            activeChunkIds={generation?.chunkIds ?? []}
            onMakeCards={(chunk) => makeCards({ text: textOfChunks([chunk]), chunks: [chunk] })}
          >
            <OwnTextTick />
          </DocumentSource>
        )}
      </div>
    </Page>
  );
}

function WaitingDrafts({ onOpen }: { onOpen: () => void }) {
  const say = useText();
  const { drafts } = useAtomValue(draftBatchProvider);
  if (drafts.length === 0) return null;
  return (
    <div className="flex items-center gap-2 rounded-2xl bg-brand-soft py-1 pr-1 pl-4 text-sm">
      <span className="flex-1 py-1.5 font-semibold text-brand">{say(texts.waiting(drafts.length))}</span>
      <Button kind="quiet" className="shrink-0 px-3 text-brand" onClick={onOpen}>
        {say(texts.look)}
      </Button>
    </div>
  );
}
