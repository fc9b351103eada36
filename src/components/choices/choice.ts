/*
 * One option to choose: `value` is reported, `label` is shown.
 */
import type { IconName } from '@/resources/icons';

export interface Choice<Value> {
  value: Value;
  label: string;
  icon?: IconName;
  disabled?: boolean;
}
