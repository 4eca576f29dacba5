import { type Atom, atom, type createStore, type Getter } from "jotai/vanilla";

/** Sets a value in a new container. */
export type Provided = (container: ReturnType<typeof createStore>) => void;

/** Dependency injection: an object that exists once in the app, such as the collection or the clock. */
export interface Service<Value> extends Atom<Value> {
  /** For `createContainer`: uses this value instead of calling `create`. */
  provide(value: Value): Provided;
}

export function service<Value>(name: string, create?: (get: Getter) => Value): Service<Value> {
  const provided = atom<{ value: Value } | undefined>(undefined);
  const self = atom((get) => {
    const override = get(provided);
    if (override) return override.value;
    if (create) return create(get);
    throw new Error(`${name} must be overridden in the container`);
  });
  self.debugLabel = name;
  return Object.assign(self, {
    provide: (value: Value) => (container: ReturnType<typeof createStore>) =>
      container.set(provided, { value }),
  });
}
