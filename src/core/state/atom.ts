/**
 * The state library. Other folders import it from here. An `atom` holds a value or an action; components
 * use it through `useAtomValue` and `useSetAtom`. The app's additions are in this folder: `service`,
 * `loaded`, `atomFamily`.
 */

export { Provider as ContainerProvider, useAtom, useAtomValue, useSetAtom, useStore } from "jotai/react";
export {
  type Atom,
  atom,
  type Getter,
  type PrimitiveAtom,
  type Setter,
  type WritableAtom,
} from "jotai/vanilla";
