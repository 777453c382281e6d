/** How a text came out that was laid out in columns, at some width. */
export interface ColumnsResult {
  /** All of it stands in the columns. */
  readonly fits: boolean
  /** Of the text, in mm. */
  readonly height: number
}

const mostWidenings = 5
const precision = 0.1
const margin = 0.01

/**
 * Lays a text out at the narrowest width, in mm, at which it fits into its columns, and at the least one if it fits there.
 * Answers whether it fits.
 */
export function fitWidthToColumns(layOut: (width: number) => ColumnsResult, minWidth: number): boolean {
  const { fits, height: step } = layOut(minWidth)
  if (fits || !(step > 0)) return fits
  // A text that is low beside its width would only be tried at widths that are too small already.
  const start = (mostWidenings + 1) * step <= minWidth ? minWidth : 0
  let high = start + step
  for (let widenings = 0; !layOut(high).fits && widenings < mostWidenings; widenings++) high += step
  let low = Math.min(minWidth, high)
  while (high - low > precision) {
    const middle = low + (high - low) / 2
    if (layOut(middle).fits) high = middle
    else low = middle
  }
  return layOut(high + margin).fits
}
