/*
 * Puts the user area together as a master-detail view, with the menu as master and the routes of
 * this stack as details. The placeholder among these screens consists of an icon and a title.
 */
import { useTranslation } from 'react-i18next';
import { AnimatedUserRoundCog } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { SettingsPage } from '@/components/settings';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { AboutUserScreen } from './AboutUserScreen';
import { UserMenu } from './UserMenu';

function EmptyUserScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedUserRoundCog color="currentColor" />} title={t('navigation.userSelection')} />;
}

/** No menu entry leads here yet. */
function ResetPasswordScreen() {
  const title = useTranslation().t('userScreen.resetPassword');
  return (
    <SettingsPage title={title}>
      <h2>{title}</h2>
      <p>{title}</p>
    </SettingsPage>
  );
}

/**
 * A menu card finds its screen through `name`: the card in UserMenu has the route
 * 'AboutUserScreen', so renaming the entry here means renaming it there too.
 */
export const userScreensStack: RouteDefinition[] = [
  { name: 'EmptyUserScreen', component: EmptyUserScreen },
  { name: 'AboutUserScreen', component: AboutUserScreen },
  { name: 'ResetPasswordScreen', component: ResetPasswordScreen },
];

export function UserStackNavigator() {
  return <MasterDetail menu={<UserMenu />} routes={userScreensStack} />;
}
