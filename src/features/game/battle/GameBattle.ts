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
import { applyServerFigures } from "../../economy/syncFromServer";
import { countDown } from "../match/countDown";
import type { GameSession } from "../match/GameSession";
import { isMultipleChoice, isNewRound } from "../match/GameSessionState";
import type { Countdown, GameModeController, GameModeHost } from "../modes/GameModeController";
import { correctCountOf, outcomeOf } from "../result/gameOutcome";
import type { GameReward } from "../result/gameReport";
import { texts } from "../texts";
import { gameModeControllers } from "./gameModeControllers";
import { reviewFromGame } from "./reviewFromGame";

/** What the learner has done in this match. */
interface BattleTally {
  readonly answered: number;
  readonly answerMs: number;
  readonly bestCombo: number;
  /** For each question that the learner got wrong, by its text: the `guid` of its note. */
  readonly missed: Readonly<Record<string, string>>;
  readonly startedAt: number;
  readonly endedAt: number;
}

export interface OpenExplanation {
  readonly question: GameRoundQuestion;
  /** Set after a wrong answer. `undefined` if the learner has opened the explanation. */
  readonly mistake?: { readonly isTimedOut: boolean };
}

const outcomeSounds = {
  victory: ["victory", "settlementVictory"],
  left: ["oppLeft", "settlementDraw"],
  draw: ["tie", "settlementDraw"],
  defeat: ["defeat", "settlementDefeat"],
} as const;

/** The server sends the report over the WebSocket. If it is late, it is requested after these times. */
const requestAnalysisAfterMs = [2500, 5000];
const analysisTimeoutMs = 8000;

const explainAfterMs = 900;

/** After this many failed requests, the learner is told that the rewards are unknown. */
const quietAttempts = 5;

/** Runs the rounds of a match: countdown, automatic answers, explanations and rewards. */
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
  /** `undefined` while it is loading, `null` if the server did not return it. */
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
    session.onRoomChanged = (room, previous) => this.handleRoomChange(room, previous);
    session.onLeft = () => {
      this.stopCountdown();
      this.controller.dispose();
      container.set(this.explanation, undefined);
    };
  }

  readonly state = () => this.session.current;

  startCountdown(seconds: number) {
    this.stopCountdown();
    this.stopCountdown = countDown({
      seconds,
      clock: this.clock,
      onSecond: (left) => {
        this.container.set(this.countdown, { left, total: seconds });
        this.controller.onCountdownTick(left);
        // When the time is up, the selected options are the answer, even if there are none.
        const room = this.state().snapshot;
        if (left === 0 && room?.status === "inRound" && this.controller.isMine(room))
          this.session.submitAnswer();
      },
    });
  }

  showAnswerExplanation(question: GameRoundQuestion, mistake: { isTimedOut: boolean }) {
    // The question first shows which option was correct.
    this.session.after(explainAfterMs, () => {
      if (this.state().snapshot?.status === "roundSettle") this.explain({ question, mistake });
    });
  }

  explain(explanation: OpenExplanation | undefined) {
    this.container.set(this.explanation, explanation);
  }

  /** Does nothing if another explanation is open by now. */
  closeExplanation(closed: OpenExplanation) {
    this.container.set(this.explanation, (current) => (current === closed ? undefined : current));
  }

  readonly after: GameModeHost["after"] = (ms, action) => this.session.after(ms, action);

  readonly act: GameModeHost["act"] = (action) => this.session.act(action);
  readonly sendAction: GameModeHost["sendAction"] = (action) => this.session.sendAction(action);

  onOptionTapped(index: number) {
    const { snapshot, submitted } = this.state();
    if (!snapshot?.question || submitted || snapshot.status !== "inRound") return;
    if (!this.controller.isMine(snapshot)) return;
    deviceHaptics.lightImpact();
    this.sounds.playSfx("uiClick");
    this.session.toggleOption(index);
    if (!isMultipleChoice(snapshot.question)) this.session.submitAnswer();
  }

  private handleRoomChange(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    this.controller.onRoomChanged(room, previous);
    const hasEntered = (status: GameRoomSnapshot["status"]) =>
      room.status === status && previous?.status !== status;
    if (room.isInterceptStage && !previous?.isInterceptStage) this.controller.onInterceptStarted(room);
    else if (isNewRound(room, previous)) this.startRound(room);
    else if (hasEntered("betting")) this.explain(undefined);
    else if (hasEntered("roundSettle")) this.settleRound(room);
    else if (hasEntered("gameOver")) this.endMatch(room);
  }

  private startRound(room: GameRoomSnapshot) {
    this.explain(undefined);
    this.sounds.playSfx("flipSoft");
    this.updateTally(({ startedAt }) => ({ startedAt: startedAt || this.clock.now() }));
    this.controller.onRoundStarted(room);
  }

  private settleRound(room: GameRoomSnapshot) {
    this.stopCountdown();
    const myResult = room.roundResult?.results.find(({ uid }) => uid === this.myUid);
    const combo = room.players.find(({ uid }) => uid === this.myUid)?.combo ?? 0;
    const { noteGuid } = room.roundResult ?? {};
    const isMissed = myResult && !myResult.isCorrect && room.question && noteGuid;
    this.updateTally(({ answered, answerMs, bestCombo, missed }) => ({
      answered: answered + Number(!!myResult?.answered),
      answerMs: answerMs + (myResult?.answered ? myResult.timeSpentMs : 0),
      bestCombo: Math.max(bestCombo, combo),
      missed: isMissed ? { ...missed, [room.question!.stem]: noteGuid } : missed,
    }));
    this.controller.onRoundSettled(room);
    if (this.session.setup.syncFsrs && myResult?.answered && room.roundResult?.noteGuid)
      void reviewFromGame(
        this.container.get(appDatabaseProvider),
        room.roundResult,
        myResult,
        this.clock.now(),
      );
  }

  private updateTally(change: (tally: BattleTally) => Partial<BattleTally>) {
    this.container.set(this.tally, (tally) => ({ ...tally, ...change(tally) }));
  }

  private endMatch(room: GameRoomSnapshot) {
    this.stopCountdown();
    this.explain(undefined);
    this.updateTally(() => ({ endedAt: this.clock.now() }));
    const [outcome, fanfare] = outcomeSounds[outcomeOf(room, this.myUid)];
    this.sounds.announce(["gameOver", outcome], fanfare);
    this.awaitAnalysis(room.roomId);
    void this.loadReward(room);
  }

  private awaitAnalysis(roomId: string) {
    const { session } = this;
    const isAwaited = () => !this.state().analysis && !this.state().hasLeft;
    for (const ms of requestAnalysisAfterMs) {
      session.after(ms, async () => {
        if (!isAwaited()) return;
        const analysis = await this.container
          .get(apiClientProvider)
          .call(fetchGameAnalysis, { room_id: roomId }, { isBackground: true })
          .catch(() => undefined);
        const hasContent = analysis && analysis.weakPoints.length + analysis.overallComment.length > 0;
        if (hasContent && isAwaited()) session.change({ analysis });
      });
    }
    session.after(analysisTimeoutMs, () => isAwaited() && session.change({ analysisWaitOver: true }));
  }

  /** Loads the rewards that the server has granted. It retries while the network is down. */
  private async loadReward(room: GameRoomSnapshot, attempt = 1): Promise<void> {
    const { get, set } = this.container;
    const { ticket, deckId } = this.session.setup;
    try {
      const settlement = await get(apiClientProvider).call(finishBattle, {
        battle_ticket: ticket,
        deck_id: deckId,
        correct_count: correctCountOf(room, this.myUid),
        total_count: room.totalRounds,
        date: economyDay(get),
      });
      set(applyServerFigures, settlement);
      set(this.reward, {
        gainedXp: settlement.gainedXp ?? 0,
        rewardEnergy: settlement.rewardEnergy ?? 0,
        lotteryHit: settlement.lotteryHit,
        isLevelUp: settlement.isLevelUp,
      });
    } catch (error) {
      AppLogger.warning(`[PVE] 对战结算失败: deckId=${deckId}`, error);
      if (this.state().hasLeft) return;
      const isLost = isLostConnection(error);
      if (isLost) this.session.after(attempt * 2000, () => this.loadReward(room, attempt + 1));
      if (isLost && attempt !== quietAttempts) return;
      set(this.reward, null);
      AppToast.warning(networkErrorMessage(error, texts.notSettled));
    }
  }
}
