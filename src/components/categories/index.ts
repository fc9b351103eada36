export { CategoryButton } from './CategoryButton';
