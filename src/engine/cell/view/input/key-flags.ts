/** What has become of a key that was pressed; flags to be added up. Without any, nobody took it. */
export const KeyFlag = {
  Taken: 1,
  /** The web view does not do with it what it does by itself. */
  DefaultPrevented: 2,
  /** No character comes of it. */
  PressPrevented: 4,
} as const

/** The key is done with. */
export const keyIsTaken: number = KeyFlag.Taken | KeyFlag.DefaultPrevented | KeyFlag.PressPrevented

/** What handlers read of a key; scripts make such events too. */
export type KeyInput = Pick<KeyboardEvent, 'key' | 'code' | 'shiftKey' | 'ctrlKey' | 'altKey' | 'metaKey'>

/** Control, or the command key. With the third level of a keyboard, which also reports Alt, it is neither. */
export function isCommand({ ctrlKey, metaKey, altKey }: KeyInput): boolean {
  return (ctrlKey || metaKey) && !altKey
}

/** The letter or digit of a command, whatever language the keyboard has. */
export function commandLetter({ key, code }: KeyInput): string {
  if (/^[a-z\d]$/i.test(key)) return key.toLowerCase()
  return (/^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key).toLowerCase()
}
