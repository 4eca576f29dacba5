import type { ComponentType } from "react";
import { accountUid } from "../../core/net/accountUid";
import { useAtomValue } from "../../core/state/atom";

/** What somebody has written or read is their own: it is there no more once another account has signed in over the page. */
export const ofAccount = <Props extends object>(View: ComponentType<Props>) =>
  function OfAccount(props: Props) {
    return <View key={useAtomValue(accountUid)} {...props} />;
  };
