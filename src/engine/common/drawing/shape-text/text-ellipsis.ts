/** A pair of code units for one sign stays together. */
const isSecondHalf = (unit: number): boolean => unit >= 0xdc_00 && unit <= 0xdf_ff

/** The text, or as much of its beginning as there is room for, with dots behind. Empty where nothing fits. */
export function fitTextWithEllipsis(text: string, fits: (text: string) => boolean): string {
  if (fits(text)) return text
  const shortened = (length: number): string => {
    const isParted = length > 0 && isSecondHalf(text.charCodeAt(length))
    return `${text.slice(0, isParted ? length - 1 : length)}...`
  }
  // The longest beginning that fits, if any does, is `fitting` long.
  let [fitting, tooLong] = [0, text.length]
  while (tooLong - fitting > 1) {
    const middle = Math.ceil((fitting + tooLong) / 2)
    if (fits(shortened(middle))) fitting = middle
    else tooLong = middle
  }
  return [shortened(fitting), '..', '.'].find(fits) ?? ''
}
