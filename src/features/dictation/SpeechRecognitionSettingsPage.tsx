import { useEffect } from "react";
import RefreshIcon from "~icons/material-symbols/refresh-rounded";
import ShieldIcon from "~icons/material-symbols/shield-outline-rounded";
import { AppToast } from "../../core/ui/AppToast";
import { commonTexts } from "../../core/ui/commonTexts";
import { Page } from "../../core/ui/navigator/Page";
import { useLanguage, useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { ListSkeleton } from "../../core/ui/widgets/Skeleton";
import { FailureLine } from "./FailureLine";
import { displayName } from "./sttModels";
import { texts } from "./texts";
import { useSttModels } from "./useSttModels";
import { VoiceModelList } from "./VoiceModelList";

/** Lists the available and the installed voice models. */
export function SpeechRecognitionSettingsPage() {
  const say = useText();
  const language = useLanguage();
  const { manager, state } = useSttModels();
  useEffect(() => void manager.loadCatalog(), [manager]);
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
      {state.models.length > 0 ? (
        <VoiceModelList
          onEnabled={(model) => AppToast.info(texts.enabled(displayName(model, language)))}
          onDownload={(model) => manager.downloadModel(model, { isChosen: false })}
        />
      ) : state.isFetching ? (
        <ListSkeleton />
      ) : (
        <>
          <FailureLine />
          <EmptyState
            title={say(texts.none)}
            action={
              <Button icon={<RefreshIcon />} onClick={() => manager.loadCatalog()}>
                {say(commonTexts.retry)}
              </Button>
            }
          />
        </>
      )}
    </Page>
  );
}
