import { type ComponentProps, type KeyboardEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { TextField } from '@/components/fields';

type FieldProps = ComponentProps<typeof TextField>;

export function AuthTextField(props: FieldProps) {
  return <TextField autoCapitalize="none" enterKeyHint="done" {...props} />;
}

const isPress = ({ key }: KeyboardEvent) => key === ' ' || key === 'Enter';

/** Masked, with an eye that shows the text for as long as a finger, the mouse or a key holds it down. */
export function AuthPasswordField(props: Omit<FieldProps, 'type' | 'icon' | 'trailing'>) {
  const { t } = useTranslation();
  const [isShown, setShown] = useState(false);
  const hide = () => setShown(false);

  const eye = (
    <IconButton
      icon={isShown ? 'Eye' : 'EyeOff'}
      label={t('authBody.holdToShowPassword')}
      // A finger that drifts must not turn the press into a scroll.
      style={{ touchAction: 'none', color: 'var(--text-faint)' }}
      onPointerDown={(event) => {
        // The caret stays in the text, and the release arrives here wherever it happens.
        event.preventDefault();
        event.currentTarget.setPointerCapture(event.pointerId);
        setShown(true);
      }}
      onLostPointerCapture={hide}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={(event) => isPress(event) && setShown(true)}
      onKeyUp={hide}
      onBlur={hide}
    />
  );
  return <AuthTextField {...props} type={isShown ? 'text' : 'password'} icon="Lock" trailing={eye} />;
}
