import type { ReactNode } from 'react';
import { createPortal } from 'react-dom';
import styles from './overlay.module.css';

/** All that lies over the screens, from the bottom up. */
const LAYERS = ['dialogs', 'banners'] as const;

type Layer = (typeof LAYERS)[number];

function createLayer(layer: Layer): HTMLElement {
  const element = document.createElement('div');
  element.id = `layer-${layer}`;
  element.className = styles.layer ?? '';
  element.style.zIndex = String(LAYERS.indexOf(layer) + 1);
  if (layer !== 'dialogs') {
    // A live region stays audible under a dialog, and a tap on it must not take the focus out of that dialog.
    element.setAttribute('aria-live', 'polite');
    element.addEventListener('mousedown', (event) => event.preventDefault());
  }
  return element;
}

export function layerElement(layer: Layer): HTMLElement {
  const existing = document.getElementById(`layer-${layer}`);
  if (existing) return existing;
  document.body.append(...LAYERS.map(createLayer));
  return layerElement(layer);
}

interface OverlayProps {
  /** What the kitchen may be missing stands at the very top, and the other banners below it. */
  isOfKitchen?: boolean;
  children: ReactNode;
}

/** Draws its children over the whole window, above all dialogs. Dialogs get there through `Modal`. */
export function Overlay({ isOfKitchen, children }: OverlayProps) {
  const content = isOfKitchen ? <div className={styles.kitchen}>{children}</div> : children;
  return createPortal(content, layerElement('banners'));
}
