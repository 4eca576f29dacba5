import { type Atom, atom, type createStore, type Getter } from "jotai/vanilla";

/** Puts a value into a container that is being made. */
export type Provided = (container: ReturnType<typeof createStore>) => void;

/** Something that is made once and serves the whole run: the collection, the clock, the player. */
export interface Service<Value> extends Atom<Value> {
  /** For `createContainer`: this value takes the place of what `create` would make. */
  provide(value: Value): Provided;
}

export function service<Value>(name: string, create?: (get: Getter) => Value): Service<Value> {
  const provided = atom<{ value: Value } | undefined>(undefined);
  const self = atom((get) => {
    const given = get(provided);
    if (given) return given.value;
    if (create) return create(get);
    throw new Error(`${name} must be overridden in the container`);
  });
  self.debugLabel = name;
  return Object.assign(self, {
    provide: (value: Value) => (container: ReturnType<typeof createStore>) =>
      container.set(provided, { value }),
  });
}
