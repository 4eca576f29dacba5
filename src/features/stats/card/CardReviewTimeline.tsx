import type { ReactNode } from "react";
import HistoryIcon from "~icons/material-symbols/history-rounded";
import ClockIcon from "~icons/material-symbols/schedule-outline-rounded";
import TimelineIcon from "~icons/material-symbols/timeline";
import TimerIcon from "~icons/material-symbols/timer-outline-rounded";
import DownIcon from "~icons/material-symbols/trending-down-rounded";
import UpIcon from "~icons/material-symbols/trending-up-rounded";
import type { RevlogEntry } from "../../../core/db/RevlogEntry";
import { dayOf } from "../../../core/text/days";
import type { Text } from "../../../core/text/Text";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { Card } from "../../../core/ui/widgets/Card";
import { Chip } from "../../../core/ui/widgets/Chip";
import { DialogBox } from "../../../core/ui/widgets/DialogBox";
import type { Rating } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";
import { inSeconds } from "../figures";
import { intervalInDays } from "../intervalInDays";
import { ratingTexts } from "../ratingTexts";
import { isProgressive } from "./isProgressive";
import { scheduledIntervalText, texts } from "./texts";

/** A card's reviews, the latest first. A tap shows the details of one. */
export function CardReviewTimeline({ entries }: { entries: readonly RevlogEntry[] }) {
  const say = useText();
  const navigator = useNavigator();
  const showDetails = (entry: RevlogEntry) =>
    navigator.showDialog((close) => <ReviewDetails entry={entry} onClose={close} />);
  return (
    <Card>
      <h2 className="flex items-center gap-1.5 font-bold text-base">
        <TimelineIcon className="shrink-0 text-brand text-lg" />
        {say(texts.timeline(entries.length))}
      </h2>
      {entries.length === 0 ? (
        <p className="flex flex-col items-center gap-2 py-6 text-muted text-sm">
          <HistoryIcon className="text-3xl opacity-60" />
          {say(texts.noLogs)}
        </p>
      ) : (
        <ul className="mt-2">
          {entries.map((entry) => (
            <li key={entry.id} className="group relative">
              <span
                aria-hidden
                className="absolute top-9 -bottom-3.5 left-[0.4375rem] w-px bg-line group-last:hidden"
              />
              <button
                type="button"
                onClick={() => showDetails(entry)}
                className="flex w-full gap-3 rounded-xl py-2.5 text-left active:bg-raised"
              >
                <Dot colour={lookOf(entry).colour} />
                <ReviewSummary entry={entry} />
              </button>
            </li>
          ))}
        </ul>
      )}
    </Card>
  );
}

function ReviewSummary({ entry }: { entry: RevlogEntry }) {
  const say = useText();
  const { label } = lookOf(entry);
  const isProgress = isProgressive(entry);
  return (
    <span className="min-w-0 flex-1">
      <span className="flex items-center gap-1 text-muted text-sm tabular-nums">
        <ClockIcon className="shrink-0" />
        {say(reviewTimeText(entry.id))}
      </span>
      <span className="mt-1.5 flex flex-wrap items-center gap-1.5">
        <Chip>{say(label)}</Chip>
        <Chip tone={isProgress ? "brand" : "danger"} icon={isProgress ? <UpIcon /> : <DownIcon />}>
          {say(scheduledIntervalText(entry.ivl))}
        </Chip>
        <span className="flex items-center gap-0.5 text-muted text-xs tabular-nums">
          <TimerIcon className="shrink-0" />
          {inSeconds(entry.time)}
        </span>
      </span>
    </span>
  );
}

function Dot({ colour }: { colour: string }) {
  return (
    <span
      aria-hidden
      className="relative mt-1 size-3.5 shrink-0 rounded-full border-3 border-surface"
      style={{ background: colour, boxShadow: `0 0 0 2px color-mix(in srgb, ${colour} 35%, transparent)` }}
    />
  );
}

function ReviewDetails({ entry, onClose }: { entry: RevlogEntry; onClose: () => void }) {
  const say = useText();
  const { ease, ivl, lastIvl, factor, time, id } = entry;
  const { label, colour } = lookOf(entry);
  const rows: readonly [Text, ReactNode][] = [
    [texts.rating, say(label)],
    [texts.responseTime, say(texts.seconds((time / 1000).toFixed(1)))],
    [
      texts.previousInterval,
      say(lastIvl < 1 ? texts.learningStage : texts.intervalDays(intervalInDays(lastIvl))),
    ],
    [
      texts.adjustedInterval,
      <span key="ivl" className={isProgressive(entry) ? "text-brand" : "text-danger"}>
        {say(scheduledIntervalText(ivl))}
      </span>,
    ],
    [texts.stability, say(texts.intervalDays(Math.round(factor / 100) / 10))],
    [texts.reviewTime, say(reviewTimeText(id))],
    [
      texts.rawData,
      <span key="raw" className="font-normal text-muted">{`ease:${ease} ivl:${ivl} last:${lastIvl}`}</span>,
    ],
  ];
  return (
    <DialogBox
      title={
        <span className="flex items-center gap-2">
          <Dot colour={colour} />
          {say(texts.details)}
        </span>
      }
      actions={<Button onClick={onClose}>{say(texts.gotIt)}</Button>}
    >
      <dl className="flex flex-col gap-2.5">
        {rows.map(([name, value]) => (
          <div key={name.en} className="flex flex-wrap justify-between gap-x-4">
            <dt>{say(name)}</dt>
            <dd className="font-semibold text-ink tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
    </DialogBox>
  );
}

function lookOf({ ease }: RevlogEntry): { label: Text; colour: string } {
  const rating = ease as Rating;
  return rating in ratingTexts
    ? { label: ratingTexts[rating], colour: ratingLooks[rating].colour }
    : { label: texts.unknownRating, colour: "var(--muted)" };
}

function reviewTimeText(time: number): Text {
  if (time < 1) return texts.unknownTime;
  const date = new Date(time);
  const twoDigits = (value: number) => String(value).padStart(2, "0");
  const text = `${dayOf(time)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  return { zh: text, en: text };
}
