/**
 * Flags that tell what a key handler did with a pressed key. They can be added; 0 means that the key wasn't handled.
 */
export const KeyFlag = {
  Taken: 1,
  /** The default action of the web view is suppressed. */
  DefaultPrevented: 2,
  /** The key doesn't type a character. */
  PressPrevented: 4,
} as const

/** All flags together, for a key that needs no further handling. */
export const keyIsTaken: number = KeyFlag.Taken | KeyFlag.DefaultPrevented | KeyFlag.PressPrevented

/** The fields of a keyboard event that key handlers read. Scripts also create such events. */
export type KeyInput = Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'ctrlKey' | 'altKey' | 'metaKey'>

const mirrored: ReadonlyMap<string, string> = new Map([
  ['ArrowLeft', 'ArrowRight'],
  ['ArrowRight', 'ArrowLeft'],
])

/** Returns the key that does the same from left to right as the given one does from right to left. */
export function mirroredKey(key: string): string {
  return mirrored.get(key) ?? key
}
