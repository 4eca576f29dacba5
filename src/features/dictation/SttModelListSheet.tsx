import { useText } from "../../core/ui/useText";
import { Sheet } from "../../core/ui/widgets/Sheet";
import { texts } from "./texts";
import { useSttModels } from "./useSttModels";
import { VoiceModelList } from "./VoiceModelList";

/** Selects the voice model for the current dictation. */
export function SttModelListSheet({ onClose }: { onClose: () => void }) {
  const say = useText();
  const { manager } = useSttModels();
  return (
    <Sheet title={say(texts.models)}>
      <VoiceModelList
        onEnabled={onClose}
        onDownload={async (model) => {
          await manager.downloadModel(model, { isChosen: true });
          // If the download failed, the sheet stays open and shows why.
          if (manager.getState().activeCode === model.model_code) onClose();
        }}
      />
    </Sheet>
  );
}
