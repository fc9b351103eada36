/*
 * Builds the settings page from two rows, one for the dashboard and one for writing to support.
 * The addresses come from the terminal's config, and pressing a row's button hands its link to the
 * desktop bridge. A row whose link is empty keeps its place on the page, but its button is
 * disabled.
 */
import { useTranslation } from 'react-i18next';
import { SettingButtonRow } from '@/components/rows';
import { SettingsPage, SettingsSection } from '@/components/settings';
import { desktopBridge } from '@/core/desktop';
import { useTerminal } from '@/core/terminal';
import type { IconName } from '@/resources/icons';

interface AddressRowProps {
  icon: IconName;
  label: string;
  shown: string;
  buttonText: string;
  /** What the button opens in the system's browser; "" when the settings name nothing. */
  link: string;
  failureHeading: string;
}

function AddressRow({ icon, label, shown, buttonText, link, failureHeading }: AddressRowProps) {
  function open() {
    // Only http and https links reach the bridge, in upper or lower case; a "mailto:" link ends in
    // the warning below. A failed opening is caught and logged, so it never becomes an unhandled
    // rejection.
    if (/^https?:\/\//i.test(link))
      desktopBridge.openExternal(link).catch((error) => console.error(failureHeading, error));
    else console.warn('URL not supported');
  }

  return (
    <SettingButtonRow
      faIcon={icon}
      title={label}
      description={shown || '–'}
      variant="tinted"
      buttonText={buttonText}
      disabled={!link}
      onPress={open}
    />
  );
}

export function AboutUserScreen() {
  const { t } = useTranslation();
  // The mail link needs both SUPPORT_EMAIL and WEBMAIL_COMPOSE_URL and is empty if one of them is.
  // The encoded address is appended to the compose URL, "@" becoming "%40", so that URL has to end
  // where the recipient belongs.
  const { DASHBOARD_WEB_URL, SUPPORT_EMAIL, WEBMAIL_COMPOSE_URL } = useTerminal().config;
  return (
    <SettingsPage title={t('aboutUserScreen.title')}>
      <SettingsSection>
        <AddressRow
          icon="LayoutGrid"
          label={t('aboutUserScreen.dashboardTitle')}
          shown={DASHBOARD_WEB_URL}
          buttonText={t('aboutUserScreen.link')}
          link={DASHBOARD_WEB_URL}
          failureHeading="An error occurred"
        />
        {/* The shell opens web addresses only, so the mail is written in a web-mail service. */}
        <AddressRow
          icon="Mail"
          label={`${t('contactSupportScreen.email')}:`}
          shown={SUPPORT_EMAIL}
          buttonText={t('contactSupportScreen.email')}
          link={SUPPORT_EMAIL && WEBMAIL_COMPOSE_URL && WEBMAIL_COMPOSE_URL + encodeURIComponent(SUPPORT_EMAIL)}
          failureHeading="Failed to open web email URL"
        />
      </SettingsSection>
    </SettingsPage>
  );
}
