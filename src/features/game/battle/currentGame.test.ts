import { expect, it } from "vitest";
import { logIn } from "../../../core/net/AuthNotifier";
import type { AuthRepository } from "../../../core/net/AuthRepository";
import { authRepositoryProvider } from "../../../core/net/apiClientProvider";
import { fetchModeConfigs, startBattle } from "../../../core/net/contract/game";
import { gameModeConfigsProvider } from "../match/gameModeConfigs";
import { openTestGame } from "../match/openTestGame";
import { currentGame, playAgain } from "./currentGame";
import { GameBattle } from "./GameBattle";

it("plays another match as the account that pays for it, if another one has logged in since", async () => {
  const { server, container, session } = openTestGame();
  server.responses[fetchModeConfigs.path] = () => ({ list: [] });
  server.responses[startBattle.path] = () => ({ battleTicket: "next ticket" });
  // The lobby keeps them loaded.
  container.sub(gameModeConfigsProvider, () => {});
  const login = async () => ({ accessToken: `.${btoa(JSON.stringify({ uid: 8 }))}.`, username: "berta" });
  authRepositoryProvider.provide({ login } as unknown as AuthRepository)(container);
  await container.set(logIn, { username: "berta", password: "" });
  await playAgain(container, new GameBattle(container, session));
  const next = container.get(currentGame)?.session;
  expect(next?.setup).toMatchObject({ uid: 8, nickname: "berta", ticket: "next ticket", deckId: 3 });
  next?.leave();
});
