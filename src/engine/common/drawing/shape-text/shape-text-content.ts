import { CBlockContainer, type ContainerOptions } from '../../../word/blocks/block-container'
import type { ContainerOwner } from '../../../word/blocks/container-owner'
import { registerObjectClass } from '../../base/history/zyl-dfh'
import { ShapeDFH } from '../objects/shape/shape-dfh'

/** Text of a shape. Its pages are the columns, which are side by side on the page of the shape. */
export class CShapeTextContent extends CBlockContainer {
  override readonly classNumber = ShapeDFH.TextContent

  constructor(owner?: ContainerOwner, options: ContainerOptions = {}) {
    super(owner, { frame: { x: 0, y: 0, xLimit: 0, yLimit: 0 }, presentation: true, ...options })
  }
}

registerObjectClass(ShapeDFH.TextContent, id => new CShapeTextContent(undefined, { id }))
