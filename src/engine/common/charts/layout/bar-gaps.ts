/** Between the bars of two categories, or around a bar in the depth, in per cent of a bar. */
const usualGap = 150
const widestGap = 500

export const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(most, value))

/** A gap as a share of a bar's width. */
export const gapShare = (percent = usualGap): number => within(percent, 0, widestGap) / 100
