/** The fields of a keyboard event by which commands are recognised. Scripts also create such events. */
export interface CommandKey {
  readonly key: string
  /** Position of the key on the keyboard, such as "KeyZ". */
  readonly code?: string
  readonly shiftKey: boolean
  readonly ctrlKey: boolean
  readonly metaKey: boolean
  readonly altKey?: boolean
}

/** Whether Control or the command key is pressed, without Alt. AltGr, which reports Control and Alt, doesn't count. */
export function isCommand({ ctrlKey, metaKey, altKey = false }: CommandKey): boolean {
  return (ctrlKey || metaKey) && !altKey
}

/**
 * Returns the letter or digit of a keyboard command in lower case, whatever language the keyboard has. Other keys give
 * their name in lower case, such as "enter".
 */
export function commandLetter({ key, code = '' }: CommandKey): string {
  if (/^[a-z\d]$/i.test(key)) return key.toLowerCase()
  return (/^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? key).toLowerCase()
}

/**
 * Translates keys of Apple keyboards into those that do the same in texts on other keyboards. Apple's have no Home and
 * End: an arrow with the command key leads to the edge of the line or the text. Option is Ctrl. All other keys are
 * returned as they are.
 */
export function usualTextKey(press: CommandKey, isRightToLeft = false): CommandKey {
  const { key, shiftKey, metaKey, altKey = false } = press
  const isArrow = key.startsWith('Arrow')
  if (isArrow && metaKey) {
    const isToStart = key === 'ArrowUp' || key === (isRightToLeft ? 'ArrowRight' : 'ArrowLeft')
    const isInLine = key === 'ArrowLeft' || key === 'ArrowRight'
    return { key: isToStart ? 'Home' : 'End', shiftKey, ctrlKey: !isInLine, metaKey: false }
  }
  const isWithOption = altKey && (isArrow || key === 'Backspace' || key === 'Delete')
  return isWithOption ? { key, shiftKey, ctrlKey: true, metaKey } : press
}

/** Returns "undo" for Ctrl+Z, "redo" for Ctrl+Y and Ctrl+Shift+Z, and undefined for other keys. */
export function undoStepOf(press: CommandKey): 'undo' | 'redo' | undefined {
  if (!isCommand(press)) return undefined
  const letter = commandLetter(press)
  if (letter === 'z') return press.shiftKey ? 'redo' : 'undo'
  return letter === 'y' ? 'redo' : undefined
}

/** Returns "c", "x" or "v" for the keys that copy, cut and paste, and undefined for other keys. */
export function clipboardLetterOf(press: CommandKey): 'c' | 'x' | 'v' | undefined {
  const letter = isCommand(press) ? commandLetter(press) : undefined
  return letter === 'c' || letter === 'x' || letter === 'v' ? letter : undefined
}
