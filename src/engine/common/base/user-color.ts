/** Colours that are readable on white, as 0xRRGGBB. */
const userColors = [
  0xb3261e, 0x9c4a00, 0x7a5900, 0x4c6300, 0x1f6b2c, 0x00695c, 0x00638a, 0x2b5797, 0x4b4fa8, 0x6f43a0, 0x8e3a83,
  0x9b3557,
]

/**
 * Returns the colour of an author of changes or comments, as "#rrggbb" or 0xRRGGBB. The same text always gives the same
 * colour.
 */
export function userColorFromText(text: string, asNumber: true): number
export function userColorFromText(text: string, asNumber?: false): string
export function userColorFromText(text: string, asNumber = false): number | string {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = (hash * 31 + text.charCodeAt(index)) >>> 0
  const color = userColors[hash % userColors.length] ?? 0
  return asNumber ? color : `#${color.toString(16).padStart(6, '0')}`
}
