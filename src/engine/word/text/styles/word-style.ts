/*
 * Wraps the properties of one style in an object that a style collection can hold, and registers a
 * factory that makes such an object from its id alone, with default properties.
 */
import { registerObjectClass } from '../../../common/base/history/zyl-dfh'
import { CFormatObjectBase } from '../../../common/drawing/format/format-object-base'
import type { CollectedObject } from '../object-collection'
import type { CStyleCollection } from './style-collection'
import { StyleDFH } from './style-dfh'
import { CWordStyleProps, StyleType } from './style-props'

/** Named formatting that paragraphs, text and tables refer to by id. Use `styleFields` to change it. */
export class WordStyle extends CFormatObjectBase<CWordStyleProps> implements CollectedObject {
  readonly classNumber = StyleDFH.Style
  collection: CStyleCollection | undefined

  constructor(props = new CWordStyleProps(), id?: string) {
    super(props, id)
  }

  /**
   * A style whose type is unset counts as a paragraph style.
   */
  get type(): StyleType {
    return this.props.Type ?? StyleType.Paragraph
  }
}

registerObjectClass(StyleDFH.Style, id => new WordStyle(undefined, id))
