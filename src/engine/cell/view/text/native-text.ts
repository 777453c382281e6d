import { isNativeEditor } from '../../../common/base/native-host'

/** Functions for drawing text in the global object `native` of a native host. */
interface NativeText {
  PD_FillText(x: number, y: number, codePoint: number): void
}

/** Returns the text functions of the native host, or undefined if the editor runs in a browser. */
export function nativeText(): NativeText | undefined {
  const native: unknown = isNativeEditor() ? Reflect.get(globalThis, 'native') : undefined
  return isNativeText(native) ? native : undefined
}

function isNativeText(value: unknown): value is NativeText {
  return typeof value === 'object' && value !== null && 'PD_FillText' in value
}
