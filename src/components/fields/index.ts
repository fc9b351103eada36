export { type DropdownOption, DropdownSelect } from './DropdownSelect';
export { Switch } from './Switch';
export { TextField } from './TextField';
