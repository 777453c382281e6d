/**
 * The colours that tell the references of a formula apart while it is edited, in the formula and around their cells. After the
 * last one they begin again.
 */
export const formulaRangeColors: readonly string[] = [
  '#2F6FDE',
  '#C8452F',
  '#7B3FBF',
  '#1E8A4C',
  '#C2267F',
  '#B36B00',
  '#0E8494',
  '#6B7A12',
]
