import { classNames } from '../classNames';
import styles from './CategoryButton.module.css';

interface CategoryButtonProps {
  buttonText: string;
  isSelected: boolean;
  onPress: () => void;
  className?: string;
}

/** A wide pill in a strip of them, of which one is selected. */
export function CategoryButton({ buttonText, isSelected, onPress, className }: CategoryButtonProps) {
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      className={classNames(styles.pill, className)}
      onClick={() => onPress()}
    >
      {buttonText}
    </button>
  );
}
