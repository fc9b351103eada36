/*
 * Shows the setting rows and the info rows in their variants: with and without description,
 * colour, icon and disabled state. A local helper builds the part that most rows share, and each
 * row adds its own props after it. Presses on buttons and links all end in the same notice,
 * whereas the switches work on one state value.
 */
import { useState } from 'react';
import { InfoRow, SettingButtonRow, SettingLinkRow, SettingSwitchRow } from '@/components/rows';
import { showNotice } from '@/core/notices';
import { AppIcon, type IconName } from '@/resources/icons';
import type { TextKey } from '@/resources/texts';
import { useThemeColors } from '@/resources/theme';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * Kept outside the component because it uses neither state nor texts, so all three rows that can
 * be pressed share one function.
 */
const onPress = () => showNotice({ title: 'Pressed', alertType: 'info' });

export function Rows() {
  const sample = useSampleText();
  const theme = useThemeColors();
  // Feeds both switches, the second with the opposite value. Toggling the first therefore moves
  // the disabled one as well, which shows it in both positions.
  const [isOn, setOn] = useState(true);
  // Turns an icon name and text keys into the props that the rows have in common. The description
  // is optional: for the Network rows it stays undefined and sample is not called without a key.
  // The last InfoRow bypasses this helper, since it has no icon.
  const row = (icon: IconName, title: TextKey, description?: TextKey) => ({
    faIcon: <AppIcon icon={icon} size={20} />,
    title: sample(title),
    description: description && sample(description),
  });
  return (
    <>
      <Specimen title="Setting rows" layout="list">
        <SettingSwitchRow
          {...row('FlaskConical', 'testingMode.title', 'testingMode.settingDesc')}
          isSwitchOn={isOn}
          onToggle={setOn}
        />
        <SettingSwitchRow
          {...row('Users', 'generalsSettings.headcountSelection', 'generalsSettings.headcountSelectionDesc')}
          isSwitchOn={!isOn}
          onToggle={setOn}
          disabled
        />
        <SettingButtonRow
          {...row('Download', 'connectivitySettings.syncData', 'connectivitySettings.syncDataDescription')}
          buttonText={sample('connectivitySettings.sync')}
          buttonColor={theme.primaryBlue}
          onPress={onPress}
        />
        <SettingButtonRow
          {...row('Network', 'connectivitySettings.apiConnection')}
          buttonText={sample('connectivitySettings.test')}
          onPress={onPress}
        />
        <SettingLinkRow
          {...row('Gift', 'membershipSettings.title', 'membershipSettings.description')}
          onPress={onPress}
        />
      </Specimen>
      <Specimen title="InfoRow" layout="list">
        <InfoRow
          {...row('Globe', 'connectivitySettings.connection', 'connectivitySettings.description')}
          status={sample('connectivitySettings.connected')}
          statusColor={theme.success}
          singleLine
        />
        <InfoRow
          {...row('Network', 'connectivitySettings.realtimeConnections')}
          status={sample('connectivitySettings.disconnected')}
          statusColor={theme.disabledColor}
        />
        <InfoRow title={sample('connectivitySettings.api')} status={sample('connectivitySettings.notTested')} />
      </Specimen>
    </>
  );
}
