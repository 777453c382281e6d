/** A native host that shows the editor records what would be drawn, and says so with a global name of its own. */
export function isNativeEditor(): boolean {
  return Reflect.get(globalThis, 'IS_NATIVE_EDITOR') === true
}
