import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';

interface ReasonFieldProps {
  label: string;
  flow: { reason: string; warning?: string };
  onChange(reason: string): void;
}

/** It may lie below the fold, so it takes the focus whenever the flow stops for want of it. */
export function ReasonField({ label, flow, onChange }: ReasonFieldProps) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (flow.warning === 'till.reasonNeeded') input.current?.focus();
  }, [flow]);
  return (
    <TextField
      ref={input}
      label={label}
      placeholder={t('till.reasonPlaceholder')}
      value={flow.reason}
      onChangeText={onChange}
    />
  );
}
