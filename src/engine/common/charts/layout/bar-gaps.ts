/** Usual gap between the bars of two categories, or around a bar in the depth, in percent of a bar's width. */
const usualGap = 150
/** Widest gap between bars, in percent of a bar's width. */
const widestGap = 500

export const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value))

/** Returns the gap as a share of a bar's width. */
export const gapShare = (percent = usualGap): number => within(percent, 0, widestGap) / 100
