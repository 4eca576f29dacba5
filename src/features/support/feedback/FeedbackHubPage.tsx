import { useEffect, useRef, useState } from "react";
import type { FeedbackType } from "../../../core/net/contract/support";
import { useSetAtom } from "../../../core/state/atom";
import { Page } from "../../../core/ui/navigator/Page";
import { useFlick } from "../../../core/ui/useFlick";
import { useOnOpen } from "../../../core/ui/useOnOpen";
import { useText } from "../../../core/ui/useText";
import { SegmentedSwitch } from "../../../core/ui/widgets/SegmentedSwitch";
import { FeedbackForm } from "./FeedbackForm";
import { feedbackDraftProvider, restoreDraftPictures } from "./feedbackDraft";
import { type TicketFilter, TicketRecords } from "./TicketRecords";
import { texts } from "./texts";

/** Where learners write to support, and find their earlier tickets. */
export function FeedbackHubPage({ type }: { type?: FeedbackType }) {
  const say = useText();
  const setDraft = useSetAtom(feedbackDraftProvider);
  const restorePictures = useSetAtom(restoreDraftPictures);
  const [tab, setTab] = useState<"submit" | "records">("submit");
  const [filter, setFilter] = useState<TicketFilter>("all");
  const reloadRecords = useRef<() => Promise<void>>(null);
  useOnOpen(() => {
    if (type) setDraft((draft) => ({ ...draft, type }));
  });
  useEffect(() => void restorePictures(), [restorePictures]);
  const flick = useFlick({ onLeft: () => setTab("records"), onRight: () => setTab("submit") });
  return (
    <Page
      title={say(texts.title)}
      view={tab}
      onRefresh={tab === "records" ? async () => reloadRecords.current?.() : undefined}
      subheader={
        <SegmentedSwitch
          label={say(texts.title)}
          value={tab}
          onChange={setTab}
          options={[
            { value: "submit", label: say(texts.submitTab) },
            { value: "records", label: say(texts.recordsTab) },
          ]}
        />
      }
    >
      {/* The minimum height lets learners also swipe below a short list. */}
      <div {...flick} className="min-h-[70dvh] pt-3">
        {tab === "submit" ? (
          <FeedbackForm
            onSubmitted={() => {
              // Another filter might hide the new ticket.
              setFilter("all");
              setTab("records");
            }}
          />
        ) : (
          <TicketRecords reloadRef={reloadRecords} filter={filter} onFilter={setFilter} />
        )}
      </div>
    </Page>
  );
}
