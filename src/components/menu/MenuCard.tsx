import {
  CommonActions,
  getFocusedRouteNameFromRoute,
  useNavigation,
  useNavigationState,
  useRoute,
} from '@react-navigation/core';
import type { RouteName } from '@/core/navigation';
import { AppIcon, type IconName } from '@/resources/icons';
import styles from './menu.module.css';

export interface MenuEntry {
  title: string;
  description: string;
  route: RouteName;
  /** Pages that its own page opens: the card stays marked while they show. */
  subpages?: readonly RouteName[];
  icon: IconName;
  /** Shown, but cannot be opened. */
  locked?: boolean;
}

/** The page that the detail column of this tab shows. */
function useOpenPage(): string | undefined {
  const { key } = useRoute();
  return useNavigationState(({ routes }) => {
    const tab = routes.find((route) => route.key === key);
    return tab && getFocusedRouteNameFromRoute(tab);
  });
}

export function MenuCard({ item }: { item: MenuEntry }) {
  const navigation = useNavigation();
  const openPage = useOpenPage();
  const isOpen = [item.route, ...(item.subpages ?? [])].some((route) => route === openPage);
  return (
    <button
      type="button"
      className={styles.card}
      disabled={item.locked}
      aria-current={isOpen && 'page'}
      onClick={() => navigation.dispatch(CommonActions.navigate(item.route))}
    >
      <span className={styles.badge}>
        <AppIcon icon={item.icon} size={20} />
      </span>
      <span className={styles.title}>{item.title}</span>
      <span className={styles.chip}>
        <AppIcon icon={item.locked ? 'Lock' : 'ChevronRight'} size={15} />
      </span>
      <span className={styles.description}>{item.description}</span>
    </button>
  );
}
