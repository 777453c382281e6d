let version = 0

/**
 * A number that rises whenever another family could serve a name or a character, or lines could be of another height: a
 * file arrived or was given up, or families were registered. Whoever keeps such an answer keeps this number with it.
 */
export function fontsVersion(): number {
  return version
}

export function raiseFontsVersion(): void {
  version++
}
