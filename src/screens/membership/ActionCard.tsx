/*
 * Draws an icon, a title and a description as one large button, typed as a plain button so that it
 * does not submit a form around it.
 */
import { AppIcon, type IconName } from '@/resources/icons';
import styles from './members.module.css';

interface ActionCardProps {
  icon: IconName;
  title: string;
  description: string;
  onPress(): void;
}

export function ActionCard({ icon, title, description, onPress }: ActionCardProps) {
  return (
    <button type="button" className={styles.card} onClick={() => onPress()}>
      <AppIcon icon={icon} size={24} />
      <span className={styles.texts}>
        <strong>{title}</strong>
        <span>{description}</span>
      </span>
    </button>
  );
}
