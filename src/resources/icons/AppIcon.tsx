import type { LucideIcon, LucideProps } from 'lucide-react';
import * as iconSet from './iconSet';

/** Only the icons listed in `iconSet.ts` are bundled; add a name there when a screen needs another. */
export type IconName = keyof typeof iconSet;

const ICONS = new Map<string, LucideIcon>(Object.entries(iconSet));

export const APP_ICON_NAMES = Object.keys(iconSet) as IconName[];

interface AppIconProps extends LucideProps {
  icon?: IconName | LucideIcon;
}

/** Takes the colour of the text around it unless given one. */
export function AppIcon({ icon, size = 16, strokeWidth = 2.5, ...drawing }: AppIconProps) {
  const Icon = (typeof icon === 'string' ? ICONS.get(icon) : icon) ?? iconSet.CircleAlert;
  return <Icon size={size} strokeWidth={strokeWidth} {...drawing} />;
}
