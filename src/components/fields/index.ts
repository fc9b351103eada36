export { type DropdownOption, DropdownSelect } from './DropdownSelect';
export { QtyStepper } from './QtyStepper';
export { Switch } from './Switch';
export { TextArea } from './TextArea';
export { TextField } from './TextField';
