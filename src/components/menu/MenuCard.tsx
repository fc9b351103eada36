import {
  CommonActions,
  getFocusedRouteNameFromRoute,
  useNavigation,
  useNavigationState,
  useRoute,
} from '@react-navigation/core';
import type { RouteName } from '@/core/navigation';
import { AppIcon, type IconName } from '@/resources/icons';
import { classNames } from '../classNames';
import { type Tone, toneClass } from '../tones';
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
  /** Colours the icon of an entry that starts or ends something. */
  tone?: Tone;
}

/** The page that the detail column of this tab shows. */
function useOpenPage(): string | undefined {
  const { key } = useRoute();
  return useNavigationState(({ routes }) => {
    const tab = routes.find((route) => route.key === key);
    return tab && getFocusedRouteNameFromRoute(tab);
  });
}

interface MenuCardProps {
  item: MenuEntry;
  /** In place of plain navigation, unless the page is open already. */
  onOpen?: (route: RouteName) => void;
}

export function MenuCard({ item, onOpen }: MenuCardProps) {
  const navigation = useNavigation();
  const openPage = useOpenPage();
  const isOpen = [item.route, ...(item.subpages ?? [])].some((route) => route === openPage);

  function open() {
    if (!onOpen) navigation.dispatch(CommonActions.navigate(item.route));
    else if (openPage !== item.route) onOpen(item.route);
  }

  return (
    <button type="button" className={styles.card} disabled={item.locked} aria-current={isOpen && 'page'} onClick={open}>
      <span className={classNames(styles.badge, item.tone && toneClass(item.tone))}>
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
