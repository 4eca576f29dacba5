import { useEffect, useState } from "react";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import ShieldIcon from "~icons/material-symbols/shield-outline-rounded";
import type { SttModelInfo } from "../../../core/net/contract/dictation";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { commonTexts } from "../../../core/ui/commonTexts";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { Page } from "../../../core/ui/navigator/Page";
import { useLanguage, useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { EmptyState } from "../../../core/ui/widgets/EmptyState";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { ListSkeleton } from "../../../core/ui/widgets/Skeleton";
import { FailureLine } from "./FailureLine";
import { LanguageFilterChips } from "./LanguageFilterChips";
import { displayName, languagesOf, modelsFor } from "./sttModels";
import { texts } from "./texts";
import { useSttModels } from "./useSttModels";
import { VoiceModelTile } from "./VoiceModelTile";

/** The voice models that there are, and those on this phone. */
export function SpeechRecognitionSettingsPage() {
  const say = useText();
  const language = useLanguage();
  const navigator = useNavigator();
  const { manager, state } = useSttModels();
  const [languages, setLanguages] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => void manager.loadCatalog(), [manager]);
  const { models, installedCodes, isFetching } = state;
  const visible = modelsFor(models, languages);

  const attempt = async (work: Promise<void>, { done, failed }: { done: Text; failed: Text }) => {
    try {
      await work;
      AppToast.info(done);
    } catch {
      AppToast.error(failed);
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
    if (isSure)
      await attempt(manager.deleteModel(model), { done: texts.deleted, failed: texts.deleteFailed });
  };

  return (
    <Page
      title={say(texts.settings)}
      onRefresh={() => manager.loadCatalog()}
      actions={
        <IconButton
          icon={<RefreshIcon />}
          label={say(texts.checkUpdates)}
          onClick={() => {
            AppToast.info(texts.checking);
            void manager.loadCatalog();
          }}
        />
      }
    >
      <p className="mb-4 flex items-center gap-2.5 rounded-2xl bg-success-soft px-3.5 py-2.5 text-sm text-success">
        <ShieldIcon className="shrink-0 text-xl" />
        {say(texts.privacy)}
      </p>
      <LanguageFilterChips languages={languagesOf(models)} selected={languages} onChange={setLanguages} />
      <FailureLine />
      {models.length === 0 ? (
        isFetching ? (
          <ListSkeleton />
        ) : (
          <EmptyState
            title={say(texts.none)}
            action={
              <Button icon={<RefreshIcon />} onClick={() => manager.loadCatalog()}>
                {say(commonTexts.retry)}
              </Button>
            }
          />
        )
      ) : (
        <>
          <h2 className="mt-4 mb-2 flex justify-between px-1 font-bold text-muted text-sm">
            {say(texts.library(visible.length))}
            <span className="font-semibold">{say(texts.installed(installedCodes.size))}</span>
          </h2>
          <ul className="flex flex-col gap-3">
            {visible.map((model) => (
              <VoiceModelTile
                key={model.model_code}
                model={model}
                state={state}
                onEnable={() =>
                  attempt(manager.setActiveModel(model), {
                    done: texts.enabled(displayName(model, language)),
                    failed: texts.enableFailed,
                  })
                }
                onDownload={() => manager.downloadModel(model, { isChosen: false })}
                onCancel={() => manager.cancelDownload()}
                onDelete={() => remove(model)}
              />
            ))}
          </ul>
          {visible.length === 0 && (
            <EmptyState
              title={say(texts.noMatch)}
              action={<Button onClick={() => setLanguages(new Set())}>{say(texts.clearFilter)}</Button>}
            />
          )}
        </>
      )}
    </Page>
  );
}
