import { CParagraphProps } from '../props/paragraph-props'
import { copyWithoutChange } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import type { CStyleCollection } from './style-collection'
import { StyleType } from './style-props'

/** Style as the user interface reads and writes it. It refers to other styles by name. */
export class InterfaceStyle {
  name = ''
  type: StyleType = StyleType.Paragraph
  basedOn: string | undefined
  next: string | undefined
  TextPr: Readonly<CRunProps> = new CRunProps()
  ParaPr: Readonly<CParagraphProps> = new CParagraphProps()
  /** Linked style: a character style for a paragraph style, and the other way round. */
  link: InterfaceStyle | undefined

  constructor(fields?: Partial<InterfaceStyle>) {
    Object.assign(this, fields)
  }
}

/** Paragraph from which a new style is created. */
export interface StyleSource {
  /** The paragraph's own properties. */
  readonly pr: Readonly<CParagraphProps>
  /** Returns the direct formatting of the text at the cursor, or of the first selected text. */
  getSourceRunProps(): Readonly<CRunProps>
}

/**
 * Returns a paragraph style with the formatting of the paragraph, linked to a character style. The caller sets its
 * name.
 */
export function createStyleFromParagraph(styles: CStyleCollection, source: StyleSource): InterfaceStyle {
  const ParaPr = copyWithoutChange(source.pr)
  const TextPr = copyWithoutChange(source.getSourceRunProps())
  const paragraphStyle = styles.get(ParaPr.PStyle)
  const runStyle = styles.get(TextPr.RStyle)
  const nameOfNext = (style: typeof runStyle): string | undefined => styles.get(style?.props.Next)?.props.Name
  // The styles of the paragraph and of the text aren't part of the formatting, because the new styles are based on
  // them.
  ParaPr.PStyle = undefined
  TextPr.RStyle = undefined
  TextPr.Highlight = undefined

  const link = new InterfaceStyle({
    type: StyleType.Character,
    basedOn: runStyle?.props.Name,
    next: nameOfNext(runStyle),
    TextPr,
  })
  const style = new InterfaceStyle({
    basedOn: (paragraphStyle ?? styles.defaultStyle(StyleType.Paragraph))?.props.Name,
    next: nameOfNext(paragraphStyle),
    TextPr,
    ParaPr,
    link,
  })
  link.link = style
  return style
}
