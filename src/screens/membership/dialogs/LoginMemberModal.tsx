/*
 * Asks for a phone number and logs in the member who has it. A single match ends the dialog, while
 * a number shared by several members turns it into a list of cards to choose from. Both paths
 * close through finish. Nothing resets the entry or the matches, which is why each opening needs a
 * fresh mount.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import type { Membership } from '@/core/database';
import { showNotice } from '@/core/notices';
import { usePhoneLibrary } from '@/members/hooks/usePhoneLibrary';
import { EMPTY_PHONE, readPhone } from '@/members/rules/phone';
import { PhoneField } from '../forms/PhoneField';
import { MemberCard } from '../MemberCard';
import { FormActions } from './FormActions';

interface LoginMemberModalProps {
  /** Without a banner, for a screen that shows the member itself. */
  isQuiet?: boolean;
  onClose(): void;
}

/** Puts a member on the sale. Mount it while it is open. */
export function LoginMemberModal({ isQuiet, onClose }: LoginMemberModalProps) {
  const { t } = useTranslation();
  const { loginMember, loginMemberByPhone } = useMemberChoices();
  const library = usePhoneLibrary();
  const field = useRef<HTMLInputElement>(null);
  const [entry, setEntry] = useState(EMPTY_PHONE);
  // While this is empty the phone step is shown; filling it switches to the choice.
  const [namesakes, setNamesakes] = useState<readonly Membership[]>([]);

  // The quiet mode drops only this success banner; the error notices in login still appear.
  function finish() {
    onClose();
    if (!isQuiet) showNotice({ title: t('membershipSettings.notifierMemberLoggedIn'), alertType: 'success' });
  }

  function login() {
    // The phone library can still be absent. The submit button is busy until it is there, and this
    // check covers any other way of submitting.
    if (!library) return;
    const { phone } = readPhone(library, entry);
    if (!phone) return showNotice({ title: t('membershipSettings.notifierPhoneRequired'), alertType: 'error' });
    // With one match nothing else is called before finish, so loginMemberByPhone has to do that
    // login itself. With two or more, loginMember follows in choose.
    const found = loginMemberByPhone(phone);
    if (found.length === 0)
      return showNotice({ title: t('membershipSettings.notifierMemberNotFound'), alertType: 'error' });
    // The dialog is about to change or close under the finger. Without this, the second tap of a
    // double tap could pick the first namesake or press something behind the dialog.
    swallowSecondTap();
    if (found.length > 1) setNamesakes(found);
    else finish();
  }

  function choose(id: string) {
    swallowSecondTap();
    loginMember(id);
    finish();
  }

  if (namesakes.length > 0)
    return (
      <Dialog
        isOpen
        title={t('membershipSettings.loginMember')}
        description={t('member.sharedPhone')}
        onClose={onClose}
        actions={
          <Button variant="tinted" onClick={() => onClose()}>
            {t('actions.cancel')}
          </Button>
        }
      >
        {namesakes.map(({ id }) => (
          <MemberCard key={id} id={id} onPress={choose} />
        ))}
      </Dialog>
    );
  return (
    <Dialog
      isOpen
      title={t('membershipSettings.loginMember')}
      initialFocus={field}
      onClose={onClose}
      onSubmit={login}
      actions={<FormActions submitText={t('member.login')} busy={!library} onCancel={onClose} />}
    >
      <PhoneField ref={field} entry={entry} onChange={setEntry} />
    </Dialog>
  );
}
