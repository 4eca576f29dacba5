/**
 * The one way in to the state library. `atom` holds a value or an action; `useAtomValue` and `useSetAtom` connect a
 * screen. What the app adds lies beside this file: `service`, `loaded`, `keyed`.
 */

export { Provider as ContainerProvider, useAtom, useAtomValue, useSetAtom, useStore } from "jotai/react";
export { type Atom, atom, type Getter, type Setter, type WritableAtom } from "jotai/vanilla";
