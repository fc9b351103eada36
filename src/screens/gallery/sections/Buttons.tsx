/*
 * Lays out the buttons in their variants, sizes and states, together with the spinner, the status
 * dots and the tiles for member entry. Most captions come from the catalogue, so they change with
 * the language and grow with the long texts. Buttons with an action share one handler, whose
 * notice makes a press visible.
 */
import { BUTTON_VARIANTS, Button, IconButton, PrimaryButton } from '@/components/buttons';
import { Spinner, StatusDot } from '@/components/indicators';
import { showNotice } from '@/core/notices';
import { AppIcon } from '@/resources/icons';
import {
  KDS_STATUS_DANGER_COLOR,
  KDS_STATUS_IDLE_COLOR,
  KDS_STATUS_INFO_COLOR,
  KDS_STATUS_OK_COLOR,
  KDS_STATUS_WARN_COLOR,
} from '@/resources/theme';
import { MemberEntryTiles } from '../../membership/checkout/MemberEntryTiles';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

/**
 * The section looks up a caption for each entry of `BUTTON_VARIANTS`, so a new variant needs a
 * line here. `as const` keeps the values as literal keys, which `sample` accepts where a plain
 * string would not do.
 */
const LABELS = {
  accent: 'actions.confirm',
  success: 'actions.accept',
  dangerTinted: 'actions.void',
  danger: 'actions.delete',
  neutral: 'actions.cancel',
  tinted: 'actions.edit',
  outline: 'actions.back',
  plain: 'actions.reset',
} as const;

/**
 * The colour is also the key of its dot, so the five must differ from each other.
 */
const DOT_COLORS = [
  KDS_STATUS_OK_COLOR,
  KDS_STATUS_INFO_COLOR,
  KDS_STATUS_WARN_COLOR,
  KDS_STATUS_DANGER_COLOR,
  KDS_STATUS_IDLE_COLOR,
];

/**
 * Busy and disabled buttons are given it too, so a press that got through one of them would show
 * up as a notice.
 */
const buttonAction = () => showNotice({ title: 'Pressed', alertType: 'info' });

/**
 * The same set of buttons is drawn twice, first at the normal size and then large, so a case added
 * inside the loop appears in both. The variants themselves have no handler and show only their
 * looks.
 */
export function Buttons() {
  const sample = useSampleText();
  return (
    <>
      <Specimen title="PrimaryButton">
        <PrimaryButton buttonText={sample('authBody.login')} buttonAction={buttonAction} />
        <PrimaryButton
          buttonText={sample('checkout.title')}
          faIcon={<AppIcon icon="ShoppingCart" size={18} />}
          buttonAction={buttonAction}
        />
        <PrimaryButton buttonText={sample('authBody.login')} buttonAction={buttonAction} disabled />
      </Specimen>
      {[false, true].map((large) => (
        <Specimen key={String(large)} title={large ? 'Button, large' : 'Button'}>
          {BUTTON_VARIANTS.map((variant) => (
            <Button key={variant} variant={variant} large={large}>
              {sample(LABELS[variant])}
            </Button>
          ))}
          <Button icon="Printer" large={large}>
            {sample('actions.reprint')}
          </Button>
          <Button large={large} busy onClick={buttonAction}>
            {sample('actions.proceed')}
          </Button>
          <Button large={large} disabled>
            {sample('actions.save')}
          </Button>
        </Specimen>
      ))}
      <Specimen title="IconButton">
        <IconButton icon="Pencil" label={sample('actions.edit')} />
        <IconButton icon="Trash2" label={sample('actions.delete')} />
        <IconButton icon="Plus" label={sample('actions.add')} disabled />
      </Specimen>
      <Specimen title="Spinner and StatusDot">
        <Spinner />
        {DOT_COLORS.map((color) => (
          <StatusDot key={color} color={color} />
        ))}
      </Specimen>
      <Specimen title="MemberEntryTiles">
        <MemberEntryTiles onRegister={buttonAction} onLogin={buttonAction} selectedTile="login" />
      </Specimen>
    </>
  );
}
