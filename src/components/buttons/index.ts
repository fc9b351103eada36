export { BUTTON_VARIANTS, Button } from './Button';
export { IconButton } from './IconButton';
export { PrimaryButton } from './PrimaryButton';
