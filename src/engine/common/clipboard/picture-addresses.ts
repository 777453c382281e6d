import type { GraphicObjectBase } from '../drawing/objects/graphic-object-base'
import { imageAddress } from '../images/image-addresses'

/** For hosts that fetch copied pictures by themselves: an address at the place of each picture, as the host wants it. */
export function copiedPictureAddresses(drawings: readonly GraphicObjectBase[]): readonly (string | undefined)[] {
  const correct: unknown = Reflect.get(globalThis, 'NativeCorrectImageUrlOnCopy')
  return drawings.map(({ props }) => {
    const source = props.blipFill?.rasterImageId
    if (!source) return undefined
    return typeof correct === 'function' ? String(correct(source)) : imageAddress(source)
  })
}
