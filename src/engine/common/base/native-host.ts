/** Whether the editor runs in a native host, which sets a global variable and records what would be drawn. */
export function isNativeEditor(): boolean {
  return Reflect.get(globalThis, 'IS_NATIVE_EDITOR') === true
}
