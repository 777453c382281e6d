/** A native host that shows the editor records what would be drawn, and says so with a global name of its own. */
export function isNativeEditor(): boolean {
  return Reflect.get(globalThis, 'IS_NATIVE_EDITOR') === true
}

/** What the host's global object `native` offers for texts. */
interface NativeText {
  PD_FillText(x: number, y: number, codePoint: number): void
}

/** Undefined outside of a native host. */
export function nativeText(): NativeText | undefined {
  const native: unknown = isNativeEditor() ? Reflect.get(globalThis, 'native') : undefined
  return isNativeText(native) ? native : undefined
}

function isNativeText(value: unknown): value is NativeText {
  return typeof value === 'object' && value !== null && 'PD_FillText' in value
}
