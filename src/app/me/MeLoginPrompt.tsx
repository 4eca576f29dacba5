import PersonIcon from "~icons/material-symbols/account-circle-outline";
import { useText } from "../../core/ui/useText";
import { Row, RowGroup } from "../../core/ui/widgets/Row";
import { texts } from "./texts";

/** Who is signed in: nobody, while there are no accounts. The way to the login page belongs here. */
export function MeLoginPrompt() {
  const say = useText();
  return (
    <RowGroup>
      <Row icon={<PersonIcon />} title={say(texts.notSignedIn)} detail={say(texts.notSignedInDetail)} />
    </RowGroup>
  );
}
