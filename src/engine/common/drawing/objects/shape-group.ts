import { GraphicObjectBase } from './graphic-object-base'

/** Drawings that are placed, turned and sized as one. */
export abstract class CShapeGroup extends GraphicObjectBase {
  readonly kind = 'group'
  /** From back to front. */
  readonly spTree: GraphicObjectBase[] = []

  abstract onMemberChanged(): void
}
