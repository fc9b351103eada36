import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Dialog } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import { showNotice } from '@/core/notices';
import { usePhoneLibrary } from '@/members/hooks/usePhoneLibrary';
import { EMPTY_PHONE, readPhone } from '@/members/rules/phone';
import { PhoneField } from '../forms/PhoneField';
import { FormActions } from './FormActions';

interface LoginMemberModalProps {
  /** Without a banner, for a screen that shows the member itself. */
  isQuiet?: boolean;
  onClose(): void;
}

/** Puts a member on the sale. Mount it while it is open. */
export function LoginMemberModal({ isQuiet, onClose }: LoginMemberModalProps) {
  const { t } = useTranslation();
  const { loginMemberByPhone } = useMemberChoices();
  const library = usePhoneLibrary();
  const field = useRef<HTMLInputElement>(null);
  const [entry, setEntry] = useState(EMPTY_PHONE);

  function login() {
    if (!library) return;
    const { phone } = readPhone(library, entry);
    if (!phone) return showNotice({ title: t('membershipSettings.notifierPhoneRequired'), alertType: 'error' });
    if (!loginMemberByPhone(phone))
      return showNotice({ title: t('membershipSettings.notifierMemberNotFound'), alertType: 'error' });
    swallowSecondTap();
    onClose();
    if (!isQuiet) showNotice({ title: t('membershipSettings.notifierMemberLoggedIn'), alertType: 'success' });
  }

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
