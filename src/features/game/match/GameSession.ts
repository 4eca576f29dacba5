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

/** How the way to a game is opened. */
export const gameChannelOpener = service("gameChannelOpener", () => openChannel);

/** For an answer that is on its way. */
const searchMarginMs = 3000;
const showOpponentMs = 1200;
/**
 * By then the server knows that the game was left: gems are back, or it counts. On a slow one, a little later. After a minute it
 * is up again, if it was restarting, and has given back what was paid and found no connection.
 */
const settledMs = [1000, 6000, 65_000];

type GameSent = SentMessage<typeof gameChannel.fromApp>;
type InRoom = "ready" | "submit_answer" | "wheel_done" | "place_bet" | "buzz_in";

/** What is said in the room. Which room and which round the session adds. */
export type GameDeed = {
  [Action in InRoom]: {
    action: Action;
    data: Omit<Extract<GameSent, { action: Action }>["data"], "room_id" | "round_index">;
  };
}[InRoom];

/**
 * One game, from the search for an opponent until it is left. Whatever the learner does to leave, `leave` is called, and
 * nothing of this game is heard afterwards. The next game is another one.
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

  /** The battle follows every change of the room. */
  onRoomChanged: ((room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) => void) | undefined;
  onLeft: (() => void) | undefined;

  readonly sounds: GameSounds;
  private readonly connection: GameWsService;
  /** Empty until there is an opponent. */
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
        if (connection === "lost") this.breakOff(texts.connectionLost);
      },
      onConnected: () => this.sayWhatIsAwaited(),
      onMessage: (message) => this.hear(message),
    });
  }

  get now(): GameSessionState {
    return this.container.get(this.state);
  }

  private get isOver() {
    return this.now.snapshot?.status === "gameOver";
  }

  async begin() {
    this.search(sharedModeRules[this.setup.mode].aiStepsInMs);
    this.ping();
    try {
      await this.connection.connect();
    } catch (error) {
      AppLogger.error("[Game/Matching] 建立对战连接失败", error);
      this.breakOff(networkErrorMessage(error, texts.connectFailed));
    }
  }

  /** The game cannot go on. A result stays for as long as it is read, whatever becomes of room and connection. */
  private breakOff(reason: Text | string) {
    if (this.isOver || this.now.hasLeft) return;
    this.leave();
    AppToast.warning(reason);
  }

  /** The one way out, also for the page that was closed by whatever means. */
  leave() {
    if (this.now.hasLeft) return;
    if (this.now.phase === "matching") this.send({ action: "match_cancel", data: {} });
    this.change({ hasLeft: true });
    for (const stop of this.timers) stop();
    this.stopSearch?.();
    this.connection.disconnect();
    this.sounds.hush();
    this.onLeft?.();
    if (this.isOver) return;
    const bringUpToDate = () => {
      void this.container.set(syncFromServer);
      this.container.set(gameStatsProvider);
    };
    for (const ms of settledMs) setTimeout(bringUpToDate, ms);
  }

  /** False, and the learner hears it, where it could not go out: they can do it again. */
  act(deed: GameDeed): boolean {
    const isSent = this.tell(deed);
    if (!isSent) AppToast.warning(texts.notSent);
    return isSent;
  }

  toggleOption(index: number) {
    const { submitted, snapshot, selectedIndexes } = this.now;
    if (submitted || !snapshot?.question) return;
    const others = selectedIndexes.filter((selected) => selected !== index);
    if (!isMultipleChoice(snapshot.question)) this.change({ selectedIndexes: [index] });
    else
      this.change({
        selectedIndexes: others.length < selectedIndexes.length ? others : [...selectedIndexes, index],
      });
  }

  submitAnswer() {
    const { submitted, snapshot, selectedIndexes } = this.now;
    if (submitted || !snapshot) return;
    if (this.act(this.answerOf(selectedIndexes))) this.change({ submitted: true });
  }

  private answerOf(selectedIndexes: readonly number[]): GameDeed {
    const timeSpent = this.container.get(clockProvider).now() - this.roundStartedAt;
    return {
      action: "submit_answer",
      data: { selected_indexes: [...selectedIndexes], time_spent_ms: timeSpent },
    };
  }

  change(change: Partial<GameSessionState>) {
    this.container.set(this.state, { ...this.now, ...change });
  }

  /** Ends with the game. */
  after(ms: number, action: () => void): () => void {
    const timer = setTimeout(() => {
      this.timers.delete(stop);
      action();
    }, ms);
    const stop = () => clearTimeout(timer);
    this.timers.add(stop);
    return stop;
  }

  /** What arrives late must not count for the next round. */
  tell({ action, data }: GameDeed): boolean {
    const round_index = this.now.snapshot?.currentRound;
    return this.send({ action, data: { ...data, room_id: this.roomId, round_index } } as GameSent);
  }

  private send(message: GameSent): boolean {
    return this.connection.send(message);
  }

  private wishes() {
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

  private sayWhatIsAwaited() {
    if (this.roomId) this.send({ action: "join_room", data: { ...this.wishes(), room_id: this.roomId } });
    else this.send({ action: "match_join", data: { ...this.wishes(), room_type: "rank" } });
  }

  private search(lastsMs: number) {
    this.change({ search: { startedAt: this.container.get(clockProvider).now(), lastsMs } });
    this.stopSearch?.();
    this.stopSearch = this.after(lastsMs + searchMarginMs, () => this.breakOff(texts.nobodyFound));
  }

  /** Somebody is looking. */
  private ping() {
    if (this.now.phase !== "matching") return;
    this.sounds.playSfx("sonarPing");
    this.after(1000, () => this.ping());
  }

  private hear(message: GameMessage) {
    const { phase } = this.now;
    if (message.action === "match_enqueued") {
      if (phase === "matching" && message.data.aiFallbackAfterMs > 0)
        this.search(message.data.aiFallbackAfterMs);
    } else if (message.action === "match_found") this.meet(message.data);
    else if (message.action === "game.analysis") this.change({ analysis: message.data });
    else if (message.action === "game.error") {
      AppLogger.warning(`[GameWS] The server has ended the game in the phase ${phase}`);
      this.breakOff(message.data.msg || texts.gameBroken);
    } else {
      const previous = this.now.snapshot;
      const room = roomAfter(previous, message, this.container.get(appClockProvider).now());
      if (room && room !== previous) this.enterRoom(room, previous);
      if (message.action === "room_state") this.repeatLostAnswer();
    }
  }

  private meet({ roomId, isAiFallback, opponent }: Extract<GameMessage, { action: "match_found" }>["data"]) {
    if (this.roomId || !roomId) return;
    this.roomId = roomId;
    this.stopSearch?.();
    deviceHaptics.heavyImpact();
    this.sounds.announce("matchFound", "matchChord");
    this.change({ phase: "found", opponent: { name: opponent.name, isAi: isAiFallback } });
    this.sayWhatIsAwaited();
    this.after(showOpponentMs, () => {
      this.change({ phase: "ready" });
      this.sayReady();
    });
  }

  private enterRoom(room: GameRoomSnapshot, previous: GameRoomSnapshot | undefined) {
    // Whoever comes back to a room that is gone finds it over and empty.
    if (room.status === "gameOver" && room.players.length === 0) {
      this.breakOff(texts.gameBroken);
      return;
    }
    const isNew = isNewRound(room, previous);
    if (isNew) this.roundStartedAt = this.container.get(clockProvider).now();
    const { opponent } = this.now;
    const other = room.players.find(({ uid }) => uid !== this.setup.uid);
    this.change({
      snapshot: room,
      opponent: other?.name ? { name: other.name, isAi: isAiPlayer(other.uid) } : opponent,
      ...(isNew && { selectedIndexes: [], submitted: false }),
      // The server does not wait for a countdown here.
      ...((isNew || room.status === "betting" || room.status === "gameOver") && { phase: "battle" }),
    });
    this.sayReady();
    this.onRoomChanged?.(room, previous);
  }

  /** It went into a connection that was dead already. The server takes one answer, whatever comes. */
  private repeatLostAnswer() {
    const { snapshot, submitted, selectedIndexes } = this.now;
    const me = snapshot?.players.find(({ uid }) => uid === this.setup.uid);
    if (submitted && snapshot?.status === "inRound" && !me?.hasAnswered)
      this.tell(this.answerOf(selectedIndexes));
  }

  /** Once the room is joined and the opponent was seen; again after a drop, if it has not arrived. */
  private sayReady() {
    const { phase, snapshot } = this.now;
    if (phase === "matching" || phase === "found" || snapshot?.status !== "waiting") return;
    const me = snapshot.players.find(({ uid }) => uid === this.setup.uid);
    if (me?.isReady) return;
    this.tell({ action: "ready", data: {} });
    this.countDownToStart();
  }

  private countDownToStart() {
    if (this.isCountingDown) return;
    this.isCountingDown = true;
    const stop = countDown({
      seconds: gameTimes.start,
      clock: this.container.get(clockProvider),
      onSecond: (left) => {
        if (this.now.phase !== "ready") return;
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
