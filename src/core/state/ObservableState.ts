/** Observable state. Components read it with `useSyncExternalStore(thing.subscribe, thing.getState)`. */
export abstract class ObservableState<State extends object> {
  private readonly listeners = new Set<() => void>();

  constructor(protected state: State) {}

  readonly getState = (): State => this.state;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  protected change(part: Partial<State>) {
    this.state = { ...this.state, ...part };
    for (const listener of this.listeners) listener();
  }
}
