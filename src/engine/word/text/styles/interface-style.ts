import { CParagraphProps } from '../props/paragraph-props'
import { copyWithoutChange } from '../props/review-info'
import { CRunProps } from '../props/run-props'
import type { CStyleCollection } from './style-collection'
import { StyleType } from './style-props'

/** A style as the screens describe it and give it back. It refers to other styles by their names. */
export class InterfaceStyle {
  name = ''
  type: StyleType = StyleType.Paragraph
  basedOn: string | undefined
  next: string | undefined
  TextPr: Readonly<CRunProps> = new CRunProps()
  ParaPr: Readonly<CParagraphProps> = new CParagraphProps()
  /** A character style for a paragraph style, and the other way round. */
  link: InterfaceStyle | undefined

  constructor(given?: Partial<InterfaceStyle>) {
    Object.assign(this, given)
  }
}

/** What a new style takes from a paragraph. */
export interface StyleSource {
  /** The paragraph's own properties. */
  readonly pr: Readonly<CParagraphProps>
  /**
   * The own properties of the run at the cursor, or of the first run in the selection that is not empty; of its last run
   * when all are empty.
   */
  getSourceRunProps(): Readonly<CRunProps>
}

/** A paragraph style with the look of the paragraph, linked to a character style. The caller names it. */
export function createStyleFromParagraph(styles: CStyleCollection, source: StyleSource): InterfaceStyle {
  const ParaPr = copyWithoutChange(source.pr)
  const TextPr = copyWithoutChange(source.getSourceRunProps())
  const paragraphStyle = styles.get(ParaPr.PStyle)
  const runStyle = styles.get(TextPr.RStyle)
  const nameOfNext = (style: typeof runStyle): string | undefined => styles.get(style?.props.Next)?.props.Name
  // The new styles are based on these.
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
