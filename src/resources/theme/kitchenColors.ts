// The states of a kitchen link, as the selling terminal shows them.
export const KDS_STATUS_OK_COLOR = '#2E7D32';
export const KDS_STATUS_WARN_COLOR = '#E58534';
export const KDS_STATUS_DANGER_COLOR = '#BA3030';
export const KDS_STATUS_IDLE_COLOR = '#9E9E9E';
export const KDS_STATUS_INFO_COLOR = '#1E6FD9';

// The ticket board is dark whatever the system's scheme.
export const KDS_BOARD_BACKGROUND = '#0B0B0D';
export const KDS_BOARD_SURFACE = '#151518';
export const KDS_BOARD_SURFACE_RAISED = '#1D1D21';
export const KDS_BOARD_BORDER = '#27272C';
export const KDS_BOARD_TEXT = '#F4F4F5';
export const KDS_BOARD_TEXT_SECONDARY = '#8E8E96';
export const KDS_BOARD_TEXT_MUTED = '#5A5A62';
export const KDS_BOARD_RED = '#EF4444';
export const KDS_BOARD_RED_SOFT = 'rgba(239,68,68,0.16)';
export const KDS_BOARD_AMBER = '#F5A524';
export const KDS_BOARD_AMBER_SOFT = 'rgba(245,165,36,0.16)';
export const KDS_BOARD_GREEN = '#22C55E';
export const KDS_BOARD_BLUE = '#60A5FA';

/** For quantities and receipt numbers on the board. */
export const KDS_MONO_FONT = 'monospace';
