import BadgeIcon from "~icons/material-symbols/badge-outline-rounded";
import LockIcon from "~icons/material-symbols/lock-outline";
import { AuthNotifier, logOut } from "../../core/net/AuthNotifier";
import { useAtomValue, useSetAtom } from "../../core/state/atom";
import { AppToast } from "../../core/ui/AppToast";
import { useNavigator } from "../../core/ui/navigator/navigatorProvider";
import { Page } from "../../core/ui/navigator/Page";
import { useClosePage } from "../../core/ui/navigator/useClosePage";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { ChangePasswordPage } from "../../features/account/ChangePasswordPage";
import { LevelCard } from "../../features/economy/LevelCard";
import { hideFeedbackDraft } from "../../features/support/feedback/feedbackDraft";
import { Avatar } from "./Avatar";
import { MeLoginPrompt } from "./MeLoginPrompt";
import { texts } from "./texts";

export function AccountProfilePage() {
  const say = useText();
  const navigator = useNavigator();
  const close = useClosePage();
  const { user } = useAtomValue(AuthNotifier);
  const signOut = useSetAtom(logOut);
  const hideDraft = useSetAtom(hideFeedbackDraft);
  const name = user?.username || say(texts.namelessUser);

  const confirmLogout = async () => {
    const isSure = await navigator.confirm({
      title: texts.logOut,
      body: texts.logOutQuestion,
      confirm: texts.logOut,
      danger: true,
    });
    if (!isSure) return;
    hideDraft();
    await signOut();
    AppToast.showSuccess(texts.loggedOut);
    close();
  };

  // The password was changed on another phone, or the login has expired.
  if (!user)
    return (
      <Page title={say(texts.account)}>
        <MeLoginPrompt />
      </Page>
    );
  return (
    <Page title={say(texts.account)}>
      <Card className="mb-5 flex items-center gap-4 p-5">
        <Avatar name={name} className="size-16" />
        <p className="line-clamp-2 min-w-0 break-words font-bold text-lg">{name}</p>
      </Card>
      <div className="mb-5">
        <LevelCard />
      </div>
      <RowGroup title={say(texts.account)}>
        <Row
          icon={<BadgeIcon />}
          title={say(texts.nickname)}
          value={name}
          onTap={() => AppToast.info(texts.nicknameLater)}
        />
      </RowGroup>
      <RowGroup title={say(texts.security)}>
        <Row
          icon={<LockIcon />}
          title={say(texts.changePassword)}
          onTap={() => navigator.showSheet((closeSheet) => <ChangePasswordPage onClose={closeSheet} />)}
        />
      </RowGroup>
      <Button kind="danger" wide onClick={confirmLogout} className="mt-2">
        {say(texts.logOutHere)}
      </Button>
    </Page>
  );
}
