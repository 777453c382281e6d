import { isNativeEditor } from '../../../common/base/native-host'

/** What the global object `native` of a native host offers for texts. */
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
