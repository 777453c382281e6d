/** A desktop program around the page copies and pastes by itself. False when there is none. */
export function runOnDesktop(editor: object, command: 'Copy' | 'Cut' | 'Paste'): boolean {
  const run: unknown = Reflect.has(globalThis, 'ZylDesktopEditor') && Reflect.get(globalThis, 'zyl_desktop_copypaste')
  if (typeof run !== 'function') return false
  run(editor, command)
  return true
}

/** The engine draws for a native program, which has no clipboard of a page. */
export function isWithoutPage(): boolean {
  return Boolean(Reflect.get(globalThis, 'NATIVE_EDITOR_ENJINE'))
}
