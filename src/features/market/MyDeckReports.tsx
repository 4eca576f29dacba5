import { type Ref, useImperativeHandle } from "react";
import FlagIcon from "~icons/material-symbols/flag-outline-rounded";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { myDeckReports } from "../../core/net/contract/market";
import { loadedForAccount } from "../../core/net/loadedForAccount";
import { useStore } from "../../core/state/atom";
import { reload } from "../../core/state/reload";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { localTimeOf } from "../../core/text/localTime";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import { EmptyState } from "../../core/ui/widgets/EmptyState";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { reportResolutionPage } from "./pages";
import { reportReasonLabel, reportStatusOf } from "./reportLabels";
import { texts } from "./texts";

const reportsProvider = loadedForAccount(async (get) =>
  get(AuthNotifier).user ? (await get(apiClientProvider).call(myDeckReports, {})).list : [],
);

/** The decks that the learner has reported, with the results. */
export function MyDeckReports({ reloadRef }: { reloadRef: Ref<() => Promise<void>> }) {
  const container = useStore();
  useImperativeHandle(reloadRef, () => () => reload(container, [reportsProvider]), [container]);
  const say = useText();
  const navigator = useNavigator();
  useReloadOnShow(reportsProvider);
  return (
    <LoadedView of={reportsProvider}>
      {(reports) =>
        reports.length === 0 ? (
          <EmptyState icon={<FlagIcon />} title={say(texts.noReports)} body={say(texts.noReportsDetail)} />
        ) : (
          <div className="flex flex-col gap-3">
            {reports.map((report) => {
              const { tone, label } = reportStatusOf(report.status);
              return (
                <Card
                  key={report.id}
                  onClick={() => navigator.push(reportResolutionPage, { reportId: report.id })}
                >
                  <span className="flex flex-wrap items-center gap-2">
                    <Chip>{say(reportReasonLabel(report.reason_type))}</Chip>
                    <span className="mr-auto text-muted text-xs tabular-nums">
                      {localTimeOf(report.created_at).slice(0, 10)}
                    </span>
                    <Chip tone={tone}>{say(label)}</Chip>
                  </span>
                  <span className="mt-2.5 block font-bold text-sm">
                    {report.deck_name || say(texts.unknownDeck)}
                  </span>
                  {report.description && (
                    <span className="mt-1 line-clamp-2 break-words text-muted text-sm">
                      {report.description}
                    </span>
                  )}
                  {report.handle_note && (
                    <span className="mt-2 line-clamp-3 break-words rounded-xl bg-raised px-3 py-2 text-sm">
                      <b>{say(texts.officialReply)}</b> {report.handle_note}
                    </span>
                  )}
                </Card>
              );
            })}
          </div>
        )
      }
    </LoadedView>
  );
}
