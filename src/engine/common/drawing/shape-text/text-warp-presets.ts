/** Names of all text warps, in the order of their numbers in files. */
const names = [
  'textArchDown',
  'textArchDownPour',
  'textArchUp',
  'textArchUpPour',
  'textButton',
  'textButtonPour',
  'textCanDown',
  'textCanUp',
  'textCascadeDown',
  'textCascadeUp',
  'textChevron',
  'textChevronInverted',
  'textCircle',
  'textCirclePour',
  'textCurveDown',
  'textCurveUp',
  'textDeflate',
  'textDeflateBottom',
  'textDeflateInflate',
  'textDeflateInflateDeflate',
  'textDeflateTop',
  'textDoubleWave1',
  'textFadeDown',
  'textFadeLeft',
  'textFadeRight',
  'textFadeUp',
  'textInflate',
  'textInflateBottom',
  'textInflateTop',
  'textNoShape',
  'textPlain',
  'textRingInside',
  'textRingOutside',
  'textSlantDown',
  'textSlantUp',
  'textStop',
  'textTriangle',
  'textTriangleInverted',
  'textWave1',
  'textWave2',
  'textWave4',
] as const

/**
 * Shared fallback of both lookups, so that unknown input means unbent text.
 */
const noWarp = 'textNoShape'

/**
 * Index 0 gives "textArchDown". A negative index, or one past the end, gives "textNoShape".
 */
export function getTextWarpPresetName(index: number): string {
  return names[index] ?? noWarp
}

/**
 * An unknown name gives 29, the same as "textNoShape" itself. Callers can detect it by turning the
 * index back into a name and comparing, as `getWarpGeometry` does.
 */
export function getTextWarpPresetIndex(name: string): number {
  const index = names.findIndex(known => known === name)
  return index < 0 ? names.indexOf(noWarp) : index
}
