interface OpenDialog {
  requestClose(): void;
}

const MOUSE_BACK_BUTTON = 3;

/** Oldest first. */
const openDialogs: OpenDialog[] = [];
let lastLevel = 0;

function closeTopmost(event: Event) {
  event.preventDefault();
  openDialogs.at(-1)?.requestClose();
}

function onKeyDown(event: KeyboardEvent) {
  // A held key would take down every dialog in turn, and Escape in a Chinese input method only drops the candidates.
  if (event.repeat || event.isComposing) return;
  if (event.key === 'Escape' || event.key === 'BrowserBack') closeTopmost(event);
}

function onMouseUp(event: MouseEvent) {
  if (event.button === MOUSE_BACK_BUTTON) closeTopmost(event);
}

/** Puts a dialog on top: Escape and "back" go to it alone until it leaves or another one enters. */
export function enterDialogStack(dialog: OpenDialog): { level: number; leave(): void } {
  openDialogs.push(dialog);
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('mouseup', onMouseUp);
  return {
    level: ++lastLevel,
    leave() {
      openDialogs.splice(openDialogs.indexOf(dialog), 1);
      if (openDialogs.length > 0) return;
      window.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('mouseup', onMouseUp);
    },
  };
}

export const hasOpenDialog = () => openDialogs.length > 0;
