/**
 * Tells, soon and then at every change, whether the element is laid out and not scrolled away.
 * Not a hook with state: a hidden screen is frozen, and would not render to learn that it is hidden.
 */
export function watchSight(element: Element, onChange: (isInSight: boolean) => void): () => void {
  const observer = new IntersectionObserver((changes) => onChange(changes.at(-1)?.isIntersecting ?? false));
  observer.observe(element);
  return () => observer.disconnect();
}
