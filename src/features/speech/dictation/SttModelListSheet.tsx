import { useState } from "react";
import type { SttModelInfo } from "../../../core/net/contract/dictation";
import { AppToast } from "../../../core/ui/AppToast";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Sheet } from "../../../core/ui/widgets/Sheet";
import { FailureLine } from "./FailureLine";
import { LanguageFilterChips } from "./LanguageFilterChips";
import { languagesOf, modelsFor } from "./sttModels";
import { texts } from "./texts";
import { useSttModels } from "./useSttModels";
import { VoiceModelTile } from "./VoiceModelTile";

/** What dictation listens with. A tap takes a model, and fetches it first where it is not here yet. */
export function SttModelListSheet({ onClose }: { onClose: () => void }) {
  const say = useText();
  const { manager, state } = useSttModels();
  const [languages, setLanguages] = useState<ReadonlySet<string>>(new Set());
  const { models, installedCodes } = state;
  const visible = modelsFor(models, languages);

  const select = async (model: SttModelInfo) => {
    if (model.file_url && !installedCodes.has(model.model_code)) {
      await manager.downloadModel(model, { isChosen: true });
      // Why it failed stands here as well.
      if (manager.getState().activeCode !== model.model_code) return;
    } else {
      try {
        await manager.setActiveModel(model);
      } catch {
        return AppToast.error(texts.enableFailed);
      }
    }
    onClose();
  };
  const remove = (model: SttModelInfo) =>
    manager.deleteModel(model).catch(() => AppToast.error(texts.deleteFailed));

  return (
    <Sheet title={say(texts.models)}>
      <p className="-mt-2 mb-3 px-1 text-muted text-sm">
        {say(
          languages.size === 0
            ? texts.modelCount(models.length)
            : texts.matching({ shown: visible.length, count: models.length }),
        )}
      </p>
      <LanguageFilterChips languages={languagesOf(models)} selected={languages} onChange={setLanguages} />
      <FailureLine />
      <ul className="mt-3 flex flex-col gap-2.5">
        {visible.map((model) => (
          <VoiceModelTile
            key={model.model_code}
            model={model}
            state={state}
            onSelect={() => select(model)}
            onCancel={() => manager.cancelDownload()}
            onDelete={() => remove(model)}
          />
        ))}
      </ul>
      {visible.length === 0 && (
        <div className="py-6 text-center text-muted text-sm">
          <p>{say(texts.noMatch)}</p>
          <Button kind="quiet" className="text-brand" onClick={() => setLanguages(new Set())}>
            {say(texts.clearFilter)}
          </Button>
        </div>
      )}
    </Sheet>
  );
}
