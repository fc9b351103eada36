/** What `itemFrameType_id` holds. */
export const ITEM_FRAME = { pictures: 0, colours: 1, none: 2 } as const;

const TILE_WIDTH = 215;

/** By the whole window, of which a cart takes a part in landscape. */
export function gridColumns(windowWidth: number, windowHeight: number): number {
  return windowHeight > windowWidth ? 3 : Math.max(2, Math.floor(windowWidth / TILE_WIDTH) - 1);
}

/** What `itemLayoutType_id` holds. */
export const ITEM_LAYOUT = { grid: 0, sortableList: 1, sortableGrid: 2 } as const;

export function sortableGridColumns(windowWidth: number): number {
  if (windowWidth > 1200) return 6;
  return windowWidth > 800 ? 5 : 3;
}
