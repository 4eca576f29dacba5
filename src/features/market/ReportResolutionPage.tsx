import ForwardIcon from "~icons/material-symbols/chevron-right-rounded";
import GavelIcon from "~icons/material-symbols/gavel-rounded";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { deckReportDetail } from "../../core/net/contract/market";
import { loadedForAccount } from "../../core/net/loadedForAccount";
import { atomFamily } from "../../core/state/atomFamily";
import { useReloadOnShow } from "../../core/state/useReloadOnShow";
import { localTimeOf } from "../../core/text/localTime";
import { commonTexts } from "../../core/ui/commonTexts";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import { LoadedView } from "../../core/ui/widgets/LoadedView";
import { deckDetailPage } from "./pages";
import { reportReasonLabel, reportStatusOf } from "./reportLabels";
import { texts } from "./texts";

const minuteOf = (time: string) => localTimeOf(time).slice(0, 16);

const reportProvider = atomFamily((report_id: number) =>
  loadedForAccount((get) => get(apiClientProvider).call(deckReportDetail, { report_id })),
);

export function ReportResolutionPage({ reportId }: { reportId: number }) {
  const say = useText();
  const navigator = useNavigator();
  // The report may have been answered meanwhile.
  useReloadOnShow(reportProvider(reportId));
  return (
    <Page title={say(texts.resolution)}>
      <LoadedView of={reportProvider(reportId)}>
        {(report) => {
          const { tone, icon: Icon, label, detail } = reportStatusOf(report.status);
          return (
            <div className="flex flex-col gap-3">
              <Card className="text-sm">
                <p className="flex items-center justify-between gap-2">
                  <Chip tone={tone} icon={<Icon />}>
                    {say(label)}
                  </Chip>
                  <time className="text-muted text-xs">{minuteOf(report.handled_at)}</time>
                </p>
                <p className="mt-2">{say(detail)}</p>
                {report.handle_note && (
                  <p className="mt-3 rounded-xl bg-raised px-3 py-2">
                    <b>{say(texts.officialReply)}</b> {report.handle_note}
                  </p>
                )}
              </Card>
              <Card
                onClick={() =>
                  navigator.push(deckDetailPage, { deckId: report.deck_id, name: report.deck_name })
                }
                className="flex items-center gap-2 text-sm"
              >
                <span className="min-w-0 flex-1">
                  <span className="block text-muted text-xs">{say(texts.reportedDeck)}</span>
                  <span className="block font-bold">{report.deck_name || say(texts.unknownDeck)}</span>
                  <span className="block text-muted text-xs">{say(texts.deckNumber(report.deck_id))}</span>
                </span>
                <span className="font-semibold text-brand">{say(texts.viewDeck)}</span>
                <ForwardIcon className="text-muted text-xl" />
              </Card>
              <Card className="text-sm">
                <p className="flex flex-wrap items-center justify-between gap-2 font-bold">
                  {say(texts.evidence)}
                  <Chip>{say(reportReasonLabel(report.reason_type))}</Chip>
                </p>
                <p className="mt-2">{report.description || say(texts.noDescription)}</p>
                {report.created_at && (
                  <p className="mt-2 text-muted text-xs">
                    {say(texts.submittedAt(minuteOf(report.created_at)))}
                  </p>
                )}
              </Card>
              <p className="flex gap-2.5 rounded-2xl bg-raised px-4 py-3 text-muted text-xs">
                <GavelIcon className="shrink-0 text-lg" />
                {say(texts.fairHandling(say(commonTexts.productName)))}
              </p>
            </div>
          );
        }}
      </LoadedView>
    </Page>
  );
}
