import { atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { GameSession } from "../match/GameSession";
import type { GameSetup } from "../match/GameSessionState";
import { startBattle } from "../match/startBattle";
import { gamePage } from "../pages";
import { GameBattle } from "./GameBattle";

/** The match that `GamePage` shows. */
export const currentGame = atom<GameBattle | undefined>(undefined);

/** Starts the search for an opponent, and leaves the previous match. */
function beginGame(container: Container, setup: GameSetup) {
  const previousGame = container.get(currentGame);
  const session = new GameSession(container, setup);
  container.set(currentGame, new GameBattle(container, session));
  previousGame?.session.leave();
  void session.start();
}

/** Opens the page of a match that is paid. The match is left when the page is closed, in whatever way. */
export async function playGame(container: Container, setup: GameSetup): Promise<void> {
  beginGame(container, setup);
  await container.get(navigatorProvider).push(gamePage);
  container.get(currentGame)?.session.leave();
}

/** Pays for another match with the same settings and starts it. */
export async function playAgain(container: Container, { session }: GameBattle): Promise<void> {
  const battle = await startBattle(container, session.setup);
  // If the learner has left in the meantime, the server refunds the unused ticket.
  if (!battle || session.current.hasLeft) return;
  beginGame(container, { ...session.setup, ...battle });
}
