/** Whether a code unit is the second half of a surrogate pair, which must not be split. */
const isSecondHalf = (unit: number): boolean => unit >= 0xdc_00 && unit <= 0xdf_ff

/**
 * Returns the text, or as much of its beginning as fits, followed by "...". If not even "..." fits, returns fewer dots
 * or an empty string.
 */
export function fitTextWithEllipsis(text: string, fits: (text: string) => boolean): string {
  if (fits(text)) return text
  const shortened = (length: number): string => {
    const isParted = length > 0 && isSecondHalf(text.charCodeAt(length))
    return `${text.slice(0, isParted ? length - 1 : length)}...`
  }
  // `fitting` is the length of the longest beginning that is known to fit, if any does.
  let [fitting, tooLong] = [0, text.length]
  while (tooLong - fitting > 1) {
    const middle = Math.ceil((fitting + tooLong) / 2)
    if (fits(shortened(middle))) fitting = middle
    else tooLong = middle
  }
  return [shortened(fitting), '..', '.'].find(fits) ?? ''
}
