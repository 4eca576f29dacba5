import { useState } from "react";
import NoMatchIcon from "~icons/material-symbols/search-off-rounded";
import type { SttModelInfo } from "../../core/net/contract/dictation";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { FailureLine } from "./FailureLine";
import { LanguageFilterChips } from "./LanguageFilterChips";
import { displayName, isPhoneModel, languagesOf, modelsFor, type VoiceModel } from "./sttModels";
import { texts } from "./texts";
import { useSttModels } from "./useSttModels";
import { VoiceModelTile } from "./VoiceModelTile";

interface VoiceModelListProps {
  /** Called for a model that is not installed. */
  onDownload: (model: SttModelInfo) => void;
  /** Called after a model was activated. */
  onEnabled: (model: VoiceModel) => void;
}

/** Lists the voice models. A tap activates one, or downloads it first. */
export function VoiceModelList({ onDownload, onEnabled }: VoiceModelListProps) {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const { manager, state } = useSttModels();
  const [languages, setLanguages] = useState<ReadonlySet<string>>(new Set());
  const { models, installedCodes } = state;
  const visible = modelsFor(models, languages);

  const select = async (model: VoiceModel) => {
    if (!isPhoneModel(model) && !installedCodes.has(model.model_code)) return onDownload(model);
    try {
      await manager.setActiveModel(model);
      onEnabled(model);
    } catch {
      AppToast.error(texts.enableFailed);
    }
  };
  const remove = async (model: SttModelInfo) => {
    const size = (model.file_size / 1024 / 1024).toFixed(1);
    const isSure = await navigator.confirm({
      title: texts.deleteQuestion,
      body: texts.deleteBody({ name: displayName(model, language), size }),
      confirm: commonTexts.delete,
      danger: true,
    });
    if (!isSure) return;
    try {
      await manager.deleteModel(model);
      AppToast.info(texts.deleted);
    } catch {
      AppToast.error(texts.deleteFailed);
    }
  };

  return (
    <>
      <LanguageFilterChips languages={languagesOf(models)} selected={languages} onChange={setLanguages} />
      <FailureLine />
      <p className="flex min-h-11 items-center justify-between gap-3 px-1 text-muted text-sm">
        <span>{say(texts.library(visible.length))}</span>
        <span>{say(texts.installed(installedCodes.size))}</span>
      </p>
      <ul className="flex flex-col gap-2.5">
        {visible.map((model) => (
          <VoiceModelTile
            key={model.model_code}
            model={model}
            state={state}
            onSelect={() => select(model)}
            onCancel={() => manager.cancelDownload()}
            onDelete={() => !isPhoneModel(model) && remove(model)}
          />
        ))}
      </ul>
      {visible.length === 0 && (
        <EmptyState
          icon={<NoMatchIcon />}
          title={say(texts.noMatch)}
          action={
            <Button kind="secondary" onClick={() => setLanguages(new Set())}>
              {say(texts.clearFilter)}
            </Button>
          }
        />
      )}
    </>
  );
}
