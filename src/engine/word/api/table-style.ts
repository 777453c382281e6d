import { styleFields } from '../text/styles/style-changes'
import { CTableStylePart, StyleType } from '../text/styles/style-props'
import { WordStyle } from '../text/styles/word-style'
import { ApiObject, registerApiClass, textOr } from './api-object'
import { ApiParaPr } from './paragraph-props'
import { change } from './script-change'
import { ApiTextPr } from './text-props'

const partNames = [
  ...(['topLeftCell', 'topRightCell', 'bottomLeftCell', 'bottomRightCell'] as const),
  ...(['firstRow', 'lastRow', 'firstColumn', 'lastColumn'] as const),
  ...(['bandedColumn', 'bandedColumnEven', 'bandedRow', 'bandedRowEven', 'wholeTable'] as const),
] as const

export class ApiTableStyle extends ApiObject<WordStyle> {
  protected readonly kindName = 'tableStyle'

  /**
   * Returns the formatting of a part of the table. For an unknown name, this is the formatting of the whole table,
   * which can't be changed through the result.
   */
  GetConditionalStyle(name: unknown): ApiTableStylePr {
    return new ApiTableStylePr(this.element, textOr(name, ''))
  }
}

registerApiClass(element =>
  element instanceof WordStyle && element.type === StyleType.Table ? new ApiTableStyle(element) : undefined,
)

/** Formatting that a table style defines for some of the cells. */
export class ApiTableStylePr extends ApiObject<WordStyle> {
  protected readonly kindName = 'tableStylePr'
  private readonly name: string

  constructor(style: WordStyle, name: string) {
    super(style)
    this.name = name
  }

  private get partName(): (typeof partNames)[number] | undefined {
    return partNames.find(name => name === this.name)
  }

  private get part(): Readonly<CTableStylePart> {
    return this.element.props.Parts[this.partName ?? 'wholeTable'] ?? new CTableStylePart()
  }

  /** Changes the formatting. Returns false if the name of the part is unknown. */
  private put(changes: Partial<CTableStylePart>): boolean {
    const style = this.element
    const { partName } = this
    if (!partName) return false
    return change([], false, () => {
      const parts = style.props.Parts.copy()
      parts[partName] = Object.assign(this.part.copy(), changes)
      styleFields.Parts.set(style, parts)
      return true
    })
  }

  GetType(): string {
    return this.name
  }

  GetTextPr(): ApiTextPr {
    return new ApiTextPr(this.part.TextPr, (_request, TextPr) => this.put({ TextPr }))
  }

  GetParaPr(): ApiParaPr {
    return new ApiParaPr(this.part.ParaPr, ParaPr => this.put({ ParaPr }))
  }
}
