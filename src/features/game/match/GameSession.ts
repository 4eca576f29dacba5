import { AppLogger } from "../../../core/AppLogger";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import type { SentMessage } from "../../../core/net/contract/channel";
import { type GameRoomSnapshot, roomAfter } from "../../../core/net/contract/GameRoomSnapshot";
import {
  fetchSocketTicket,
  type GameMessage,
  type gameChannel,
  isAiPlayer,
} from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import { openChannel } from "../../../core/net/openChannel";
import { atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import { service } from "../../../core/state/service";
import { clockProvider } from "../../../core/state/services";
import type { Text } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { deviceHaptics } from "../../../platform/Haptics";
import { appClockProvider } from "../../economy/AppClock";
import { syncFromServer } from "../../economy/syncFromServer";
import { type GameSounds, gameSoundsProvider } from "../sound/gameSounds";
import { texts } from "../texts";
import { countDown } from "./countDown";
import { type GameSessionState, type GameSetup, isMultipleChoice, isNewRound } from "./GameSessionState";
import { GameWsService } from "./GameWsService";
import { gameStatsProvider } from "./gameStats";

/** Opens the WebSocket of a match. Tests replace it. */
export const gameChannelOpener = service("gameChannelOpener", () => openChannel);

/** For a response that is still on its way. */
const searchMarginMs = 3000;
const showOpponentMs = 1200;
/**
 * When to refresh gems and statistics after a match was left. The server usually has refunded or settled it
 * after a second, or a few if it is slow. After a restart, it needs up to a minute.
 */
const refreshAfterMs = [1000, 6000, 65_000];

type GameSent = SentMessage<typeof gameChannel.fromApp>;
type InRoom = "ready" | "submit_answer" | "wheel_done" | "place_bet" | "buzz_in";

/** An action in the room. The session adds the ids of room and round. */
export type GameAction = {
  [Action in InRoom]: {
    action: Action;
    data: Omit<Extract<GameSent, { action: Action }>["data"], "room_id" | "round_index">;
  };
}[InRoom];

/**
 * One match, from the search for an opponent until the learner leaves. However they leave, `leave` is called,
 * and stops everything. The next match has a new session.
 */
export class GameSession {
  readonly state = atom<GameSessionState>({
    phase: "matching",
    connection: "idle",
    search: { startedAt: 0, lastsMs: 0 },
    secondsToStart: gameTimes.start,
    selectedIndexes: [],
    submitted: false,
    analysisWaitOver: false,
    hasLeft: false,
  });

  /** For `GameBattle`, which reacts to each change of the room. */
  onRoomChanged: ((room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) => void) | undefined;
  onLeft: (() => void) | undefined;

  readonly sounds: GameSounds;
  private readonly connection: GameWsService;
  /** Empty until an opponent is found. */
  private roomId = "";
  private readonly timers = new Set<() => void>();
  private stopSearch: (() => void) | undefined;
  private roundStartedAt = 0;
  private isCountingDown = false;

  constructor(
    private readonly container: Container,
    readonly setup: GameSetup,
  ) {
    const { get } = container;
    this.sounds = get(gameSoundsProvider);
    this.connection = new GameWsService({
      uid: setup.uid,
      open: get(gameChannelOpener),
      now: get(clockProvider).now,
      fetchTicket: async () => (await get(apiClientProvider).call(fetchSocketTicket, undefined)).ticket,
      onState: (connection) => {
        this.change({ connection });
        // The search pauses, and begins again on the next connection.
        if (connection !== "connected") this.stopSearch?.();
        if (connection === "lost") this.abandon(texts.connectionLost);
      },
      onConnected: () => this.joinOrRejoin(),
      onMessage: (message) => this.handleMessage(message),
    });
  }

  get current(): GameSessionState {
    return this.container.get(this.state);
  }

  private get isOver() {
    return this.current.snapshot?.status === "gameOver";
  }

  async start() {
    this.search();
    this.ping();
    try {
      await this.connection.connect();
    } catch (error) {
      AppLogger.error("[Game/Matching] 建立对战连接失败", error);
      this.abandon(networkErrorMessage(error, texts.connectFailed));
    }
  }

  /** Leaves a match that cannot go on. If it is already over, its result stays open. */
  private abandon(reason: Text | string) {
    if (this.isOver || this.current.hasLeft) return;
    this.leave();
    AppToast.warning(reason);
  }

  /** Ends the match for the learner. Closing the page calls it as well. */
  leave() {
    if (this.current.hasLeft) return;
    if (this.current.phase === "matching") this.send({ action: "match_cancel", data: {} });
    this.change({ hasLeft: true });
    for (const stop of this.timers) stop();
    this.connection.disconnect();
    this.sounds.stop();
    this.onLeft?.();
    if (this.isOver) return;
    const refresh = () => {
      void this.container.set(syncFromServer);
      this.container.set(gameStatsProvider);
    };
    for (const ms of refreshAfterMs) setTimeout(refresh, ms);
  }

  /** Sends an action and returns whether that worked. If not, the learner is told, and can try again. */
  act(action: GameAction): boolean {
    const isSent = this.sendAction(action);
    if (!isSent) AppToast.warning(texts.notSent);
    return isSent;
  }

  toggleOption(index: number) {
    const { submitted, snapshot, selectedIndexes } = this.current;
    if (submitted || !snapshot?.question) return;
    const others = selectedIndexes.filter((selected) => selected !== index);
    if (!isMultipleChoice(snapshot.question)) this.change({ selectedIndexes: [index] });
    else
      this.change({
        selectedIndexes: others.length < selectedIndexes.length ? others : [...selectedIndexes, index],
      });
  }

  submitAnswer() {
    const { submitted, snapshot, selectedIndexes } = this.current;
    if (submitted || !snapshot) return;
    if (this.act(this.answerOf(selectedIndexes))) this.change({ submitted: true });
  }

  private answerOf(selectedIndexes: readonly number[]): GameAction {
    const timeSpent = this.container.get(clockProvider).now() - this.roundStartedAt;
    return {
      action: "submit_answer",
      data: { selected_indexes: [...selectedIndexes], time_spent_ms: timeSpent },
    };
  }

  change(change: Partial<GameSessionState>) {
    this.container.set(this.state, { ...this.current, ...change });
  }

  /** Runs `action` after `ms`, unless the match is left before or the returned function is called. */
  after(ms: number, action: () => void): () => void {
    const timer = setTimeout(() => {
      this.timers.delete(stop);
      action();
    }, ms);
    const stop = () => clearTimeout(timer);
    this.timers.add(stop);
    return stop;
  }

  /** Includes the round, so that an action that arrives late does not count for the next one. */
  sendAction({ action, data }: GameAction): boolean {
    const round_index = this.current.snapshot?.currentRound;
    return this.send({ action, data: { ...data, room_id: this.roomId, round_index } } as GameSent);
  }

  private send(message: GameSent): boolean {
    return this.connection.send(message);
  }

  private matchOptions() {
    const { setup } = this;
    return {
      mode: setup.mode,
      deck_id: setup.deckId,
      is_sync_fsrs: setup.syncFsrs,
      is_ai_mode: setup.aiMode,
      ai_difficulty: setup.aiDifficulty,
      target_rounds: setup.targetRounds,
      question_seconds: setup.questionSeconds,
      bet_seconds: setup.betSeconds,
      ticket: setup.ticket,
      nickname: setup.nickname,
      avatar: "",
    };
  }

  private joinOrRejoin() {
    if (this.roomId)
      this.send({ action: "join_room", data: { ...this.matchOptions(), room_id: this.roomId } });
    else {
      this.search();
      this.send({ action: "match_join", data: { ...this.matchOptions(), room_type: "rank" } });
    }
  }

  private search(lastsMs: number = sharedModeRules[this.setup.mode].aiJoinsAfterMs) {
    this.change({ search: { startedAt: this.container.get(clockProvider).now(), lastsMs } });
    this.stopSearch?.();
    this.stopSearch = this.after(lastsMs + searchMarginMs, () => this.abandon(texts.nobodyFound));
  }

  /** Repeats the sound of the search. */
  private ping() {
    if (this.current.phase !== "matching") return;
    this.sounds.playSfx("sonarPing");
    this.after(1000, () => this.ping());
  }

  private handleMessage(message: GameMessage) {
    const { phase } = this.current;
    if (message.action === "match_enqueued") {
      if (phase === "matching" && message.data.aiFallbackAfterMs > 0)
        this.search(message.data.aiFallbackAfterMs);
    } else if (message.action === "match_found") this.enterMatch(message.data);
    else if (message.action === "game.analysis") this.change({ analysis: message.data });
    else if (message.action === "game.error") {
      AppLogger.warning(`[GameWS] The server has ended the game in the phase ${phase}`);
      this.abandon(message.data.msg || texts.gameBroken);
    } else {
      const previous = this.current.snapshot;
      const room = roomAfter(previous, message, this.container.get(appClockProvider).now());
      if (room && room !== previous) this.enterRoom(room, previous);
      if (message.action === "room_state") this.repeatLostAnswer();
    }
  }

  private enterMatch({
    roomId,
    isAiFallback,
    opponent,
  }: Extract<GameMessage, { action: "match_found" }>["data"]) {
    if (this.roomId || !roomId) return;
    this.roomId = roomId;
    this.stopSearch?.();
    deviceHaptics.heavyImpact();
    this.sounds.announce("matchFound", "matchChord");
    this.change({ phase: "found", opponent: { name: opponent.name, isAi: isAiFallback } });
    this.joinOrRejoin();
    this.after(showOpponentMs, () => {
      this.change({ phase: "ready" });
      this.sendReady();
    });
  }

  private enterRoom(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    // The server describes a room that no longer exists as over and empty.
    if (room.status === "gameOver" && room.players.length === 0) {
      this.abandon(texts.gameBroken);
      return;
    }
    const isNew = isNewRound(room, previous);
    if (isNew) this.roundStartedAt = this.container.get(clockProvider).now();
    const { opponent } = this.current;
    const other = room.players.find(({ uid }) => uid !== this.setup.uid);
    this.change({
      snapshot: room,
      opponent: other?.name ? { name: other.name, isAi: isAiPlayer(other.uid) } : opponent,
      ...(isNew && { selectedIndexes: [], submitted: false }),
      // The match may go on before the countdown here has ended: the server does not wait for it.
      ...((isNew || room.status === "betting" || room.status === "gameOver") && { phase: "battle" }),
    });
    this.sendReady();
    this.onRoomChanged?.(room, previous);
  }

  /** Sends an answer again that was lost with the connection. The server counts only the first one. */
  private repeatLostAnswer() {
    const { snapshot, submitted, selectedIndexes } = this.current;
    const me = snapshot?.players.find(({ uid }) => uid === this.setup.uid);
    if (submitted && snapshot?.status === "inRound" && !me?.hasAnswered)
      this.sendAction(this.answerOf(selectedIndexes));
  }

  /** Sends "ready" once the opponent was shown, and again if it was lost with a connection. */
  private sendReady() {
    const { phase, snapshot } = this.current;
    if (phase === "matching" || phase === "found" || snapshot?.status !== "waiting") return;
    const me = snapshot.players.find(({ uid }) => uid === this.setup.uid);
    if (me?.isReady) return;
    this.sendAction({ action: "ready", data: {} });
    this.countDownToStart();
  }

  private countDownToStart() {
    if (this.isCountingDown) return;
    this.isCountingDown = true;
    const stop = countDown({
      seconds: gameTimes.start,
      clock: this.container.get(clockProvider),
      onSecond: (left) => {
        if (this.current.phase !== "ready") return;
        if (left > 0) {
          this.change({ secondsToStart: left });
          this.sounds.announce(`countdown${left as 1 | 2 | 3}`, left === 1 ? "countdown" : "countdownBeep");
        } else {
          deviceHaptics.heavyImpact();
          this.sounds.announce("gameStart", "startFanfare");
          this.change({ phase: "battle" });
        }
      },
    });
    this.timers.add(stop);
  }
}
