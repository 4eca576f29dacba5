import { atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { GameSession } from "../match/GameSession";
import type { GameSetup } from "../match/GameSessionState";
import { startBattle } from "../match/startBattle";
import { gamePage } from "../pages";
import { GameBattle } from "./GameBattle";

/** What the page of games shows. */
export const currentGame = atom<GameBattle | undefined>(undefined);

/** Looks for an opponent. The game before is left. */
function beginGame(container: Container, setup: GameSetup) {
  const before = container.get(currentGame);
  const session = new GameSession(container, setup);
  container.set(currentGame, new GameBattle(container, session));
  before?.session.leave();
  void session.begin();
}

/** Opens the page of a game that was paid for, and leaves the game whichever way the page is closed. */
export async function playGame(container: Container, setup: GameSetup): Promise<void> {
  beginGame(container, setup);
  await container.get(navigatorProvider).push(gamePage);
  container.get(currentGame)?.session.leave();
}

/** Another game like this one, paid for anew. */
export async function playAgain(container: Container, { session }: GameBattle): Promise<void> {
  const battle = await startBattle(container, session.setup);
  // Whoever has gone meanwhile gets the gems back.
  if (!battle || session.now.hasLeft) return;
  beginGame(container, { ...session.setup, ticket: battle.ticket, targetRounds: battle.rounds });
}
