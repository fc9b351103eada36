/** As much as a docket bears. */
export const LONGEST_REMARK = 250;
