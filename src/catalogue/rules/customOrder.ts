/** The listed items in the operator's order. Those that it does not know follow as they came. */
export function inCustomOrder(listedIds: readonly string[], stored: readonly { id: string }[] = []): string[] {
  const listed = new Set(listedIds);
  return [...new Set([...stored.map(({ id }) => id).filter((id) => listed.has(id)), ...listedIds])];
}

/** The order after an item was dropped on another's place. Undefined when that changes nothing. */
export function afterDrop(ids: readonly string[], movedId: string, targetId: string): string[] | undefined {
  const [from, to] = [ids.indexOf(movedId), ids.indexOf(targetId)];
  return from < 0 || to < 0 || from === to ? undefined : ids.toSpliced(from, 1).toSpliced(to, 0, movedId);
}
