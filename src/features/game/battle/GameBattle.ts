import { AppLogger } from "../../../core/AppLogger";
import { appDatabaseProvider } from "../../../core/db/appDatabaseProvider";
import { isLostConnection } from "../../../core/net/ApiException";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { fetchGameAnalysis, finishBattle, type GameRoundQuestion } from "../../../core/net/contract/game";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import { atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import { clockProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { deviceHaptics } from "../../../platform/Haptics";
import { economyDay } from "../../economy/economyDay";
import { takeOverFigures } from "../../economy/syncFromServer";
import { countDown } from "../match/countDown";
import type { GameSession } from "../match/GameSession";
import { isMultipleChoice, isNewRound } from "../match/GameSessionState";
import type { Countdown, GameModeController, GameModeHost } from "../modes/GameModeController";
import { correctCountOf, outcomeOf } from "../result/gameOutcome";
import type { GameReward } from "../result/gameReport";
import { texts } from "../texts";
import { gameModeControllers } from "./gameModeControllers";
import { reviewFromGame } from "./reviewFromGame";

/** What the learner did, counted while they play. */
interface BattleTally {
  readonly answered: number;
  readonly answerMs: number;
  readonly bestCombo: number;
  /** Questions that the learner did not know, with the ids of their notes. */
  readonly missed: Readonly<Record<string, string>>;
  readonly startedAt: number;
  readonly endedAt: number;
}

export interface OpenExplanation {
  readonly question: GameRoundQuestion;
  /** Of a wrong answer. Otherwise the learner has asked for it. */
  readonly mistake?: { readonly isTimedOut: boolean };
}

const outcomeSounds = {
  victory: ["victory", "settlementVictory"],
  left: ["oppLeft", "settlementDraw"],
  draw: ["tie", "settlementDraw"],
  defeat: ["defeat", "settlementDefeat"],
} as const;

/** The report may come by the channel; after a while it is asked for, and then given up. */
const askForAnalysisMs = [2500, 5000];
const analysisPatienceMs = 8000;

const explainAfterMs = 900;

/** Before the learner hears that nobody says what was earned. */
const quietAttempts = 5;

/** Plays the rounds of one game: what is counted, sent by itself, explained and earned. Its mode says who may answer. */
export class GameBattle implements GameModeHost {
  readonly countdown = atom<Countdown>({ left: 0, total: 0 });
  readonly tally = atom<BattleTally>({
    answered: 0,
    answerMs: 0,
    bestCombo: 0,
    missed: {},
    startedAt: 0,
    endedAt: 0,
  });
  /** Nothing while the server is asked, and null where it did not say. */
  readonly reward = atom<GameReward | null | undefined>(undefined);
  readonly explanation = atom<OpenExplanation | undefined>(undefined);

  readonly controller: GameModeController;
  readonly sounds;
  readonly myUid: number;
  readonly clock;
  readonly answerSeconds;
  private stopCountdown = () => {};

  constructor(
    readonly container: Container,
    readonly session: GameSession,
  ) {
    this.sounds = session.sounds;
    this.myUid = session.setup.uid;
    this.answerSeconds = session.setup.questionSeconds;
    this.clock = container.get(clockProvider);
    this.controller = new gameModeControllers[session.setup.mode](this);
    session.onRoomChanged = (room, previous) => this.follow(room, previous);
    session.onLeft = () => {
      this.stopCountdown();
      this.controller.dispose();
      container.set(this.explanation, undefined);
    };
  }

  readonly state = () => this.session.now;

  startCountdown(seconds: number) {
    this.stopCountdown();
    this.stopCountdown = countDown({
      seconds,
      clock: this.clock,
      onSecond: (left) => {
        this.container.set(this.countdown, { left, total: seconds });
        this.controller.onCountdownTick(left);
        // Whatever is picked by then is the answer, also nothing.
        const room = this.state().snapshot;
        if (left === 0 && room?.status === "inRound" && this.controller.isMine(room))
          this.session.submitAnswer();
      },
    });
  }

  showAnswerExplanation(question: GameRoundQuestion, mistake: { isTimedOut: boolean }) {
    // First the learner sees which answer was right.
    this.session.after(explainAfterMs, () => {
      if (this.state().snapshot?.status === "roundSettle") this.explain({ question, mistake });
    });
  }

  explain(explanation: OpenExplanation | undefined) {
    this.container.set(this.explanation, explanation);
  }

  /** Another one may be open by now. */
  closeExplanation(closed: OpenExplanation) {
    this.container.set(this.explanation, (now) => (now === closed ? undefined : now));
  }

  readonly after: GameModeHost["after"] = (ms, action) => this.session.after(ms, action);

  readonly act: GameModeHost["act"] = (deed) => this.session.act(deed);
  readonly tell: GameModeHost["tell"] = (deed) => this.session.tell(deed);

  onOptionTapped(index: number) {
    const { snapshot, submitted } = this.state();
    if (!snapshot?.question || submitted || snapshot.status !== "inRound") return;
    if (!this.controller.isMine(snapshot)) return;
    deviceHaptics.lightImpact();
    this.sounds.playSfx("uiClick");
    this.session.toggleOption(index);
    if (!isMultipleChoice(snapshot.question)) this.session.submitAnswer();
  }

  private follow(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    this.controller.onRoomChanged(room, previous);
    const hasEntered = (status: GameRoomSnapshot["status"]) =>
      room.status === status && previous?.status !== status;
    if (room.isInterceptStage && !previous?.isInterceptStage) this.controller.onInterceptStarted(room);
    else if (isNewRound(room, previous)) this.startRound(room);
    else if (hasEntered("betting")) this.explain(undefined);
    else if (hasEntered("roundSettle")) this.settleRound(room);
    else if (hasEntered("gameOver")) this.end(room);
  }

  private startRound(room: GameRoomSnapshot) {
    this.explain(undefined);
    this.sounds.playSfx("flipSoft");
    this.count(({ startedAt }) => ({ startedAt: startedAt || this.clock.now() }));
    this.controller.onRoundStarted(room);
  }

  private settleRound(room: GameRoomSnapshot) {
    this.stopCountdown();
    const mine = room.roundResult?.results.find(({ uid }) => uid === this.myUid);
    const combo = room.players.find(({ uid }) => uid === this.myUid)?.combo ?? 0;
    const { noteGuid } = room.roundResult ?? {};
    const isMissed = mine && !mine.isCorrect && room.question && noteGuid;
    this.count(({ answered, answerMs, bestCombo, missed }) => ({
      answered: answered + Number(!!mine?.answered),
      answerMs: answerMs + (mine?.answered ? mine.timeSpentMs : 0),
      bestCombo: Math.max(bestCombo, combo),
      missed: isMissed ? { ...missed, [room.question!.stem]: noteGuid } : missed,
    }));
    this.controller.onRoundSettled(room);
    if (this.session.setup.syncFsrs && mine?.answered && room.roundResult?.noteGuid)
      void reviewFromGame(this.container.get(appDatabaseProvider), room.roundResult, mine, this.clock.now());
  }

  private count(change: (tally: BattleTally) => Partial<BattleTally>) {
    this.container.set(this.tally, (tally) => ({ ...tally, ...change(tally) }));
  }

  private end(room: GameRoomSnapshot) {
    this.stopCountdown();
    this.explain(undefined);
    this.count(() => ({ endedAt: this.clock.now() }));
    const [outcome, fanfare] = outcomeSounds[outcomeOf(room, this.myUid)];
    this.sounds.announce(["gameOver", outcome], fanfare);
    this.awaitAnalysis(room.roomId);
    void this.settle(room);
  }

  private awaitAnalysis(roomId: string) {
    const { session } = this;
    const isAwaited = () => !this.state().analysis && !this.state().hasLeft;
    for (const ms of askForAnalysisMs) {
      session.after(ms, async () => {
        if (!isAwaited()) return;
        const analysis = await this.container
          .get(apiClientProvider)
          .call(fetchGameAnalysis, { room_id: roomId }, { isBackground: true })
          .catch(() => undefined);
        const isSaid = analysis && analysis.weakPoints.length + analysis.overallComment.length > 0;
        if (isSaid && isAwaited()) session.change({ analysis });
      });
    }
    session.after(analysisPatienceMs, () => isAwaited() && session.change({ analysisWaitOver: true }));
  }

  /** The server has paid by its own record; here is only asked what. Without a network, that goes on while the result is seen. */
  private async settle(room: GameRoomSnapshot, attempt = 1): Promise<void> {
    const { get, set } = this.container;
    const { ticket, deckId } = this.session.setup;
    try {
      const paid = await get(apiClientProvider).call(finishBattle, {
        battle_ticket: ticket,
        deck_id: deckId,
        correct_count: correctCountOf(room, this.myUid),
        total_count: room.totalRounds,
        date: economyDay(get),
      });
      set(takeOverFigures, paid);
      set(this.reward, {
        gainedXp: paid.gainedXp ?? 0,
        rewardEnergy: paid.rewardEnergy ?? 0,
        lotteryHit: paid.lotteryHit,
        isLevelUp: paid.isLevelUp,
      });
    } catch (error) {
      AppLogger.warning(`[PVE] 对战结算失败: deckId=${deckId}`, error);
      if (this.state().hasLeft) return;
      const isLost = isLostConnection(error);
      if (isLost) this.session.after(attempt * 2000, () => this.settle(room, attempt + 1));
      if (isLost && attempt !== quietAttempts) return;
      set(this.reward, null);
      AppToast.warning(networkErrorMessage(error, texts.notSettled));
    }
  }
}
