/** References of form controls to cells, which are updated when these cells move. */
import type { FormulaOwner } from '../../formula/formula-owner'
import { ParsedFormula } from '../../formula/parsed-formula'
import { getRangesOfReference } from '../../formula/text/reference-text'
import type { Range } from '../range/range'
import { restoreOnUndo } from '../structure/structure-followers'
import type { Worksheet } from '../worksheet'
import type { CFormControlShape } from './control-shape'

/**
 * Properties with references: `fmlaLink` to the cell with the value of the control, `fmlaRange` to the rows of its
 * list.
 */
type ReferenceField = 'fmlaLink' | 'fmlaRange'
export const referenceFields: readonly ReferenceField[] = ['fmlaLink', 'fmlaRange']

/** A reference of a control, kept as a formula so that it is updated when the cells move or their sheet is renamed. */
class ControlReference implements FormulaOwner {
  readonly sheet: Worksheet
  private readonly cells: ControlCells
  private readonly field: ReferenceField
  private readonly formula: ParsedFormula
  /** Ranges of the reference, or undefined until they are needed. */
  private ranges: readonly Range[] | undefined = undefined

  constructor(cells: ControlCells, field: ReferenceField, sheet: Worksheet, text: string) {
    this.cells = cells
    this.field = field
    this.sheet = sheet
    this.formula = new ParsedFormula(text, this, sheet)
    this.formula.parse({ isFromFile: true })
    sheet.workbook.dependencyGraph.register(this.formula)
  }

  stop(): void {
    this.sheet.workbook.dependencyGraph.unregister(this.formula)
  }

  get range(): Range | undefined {
    this.ranges ??= getRangesOfReference(this.formula.text, this.sheet, { isFormula: true })
    return this.ranges[0]
  }

  getCell(): undefined {
    return undefined
  }

  onFormulaDirty(): void {
    this.ranges = undefined
    this.cells.control.redraw()
  }

  onFormulaTextChanged(text: string): void {
    this.ranges = undefined
    this.cells.rewrite(this.field, this.sheet, text)
  }
}

/** Cells to which a control refers while it is on a sheet. */
export class ControlCells {
  readonly control: CFormControlShape
  private readonly references = new Map<ReferenceField, ControlReference>()

  constructor(control: CFormControlShape) {
    this.control = control
  }

  /**
   * Registers the references again. Must be called when the control was placed on a sheet or its references have
   * changed, and with undefined when it was removed.
   */
  follow(sheet: Worksheet | undefined): void {
    for (const reference of this.references.values()) reference.stop()
    this.references.clear()
    if (!sheet) return
    for (const field of referenceFields) {
      const text = this.control.formProps[field]
      if (text) this.references.set(field, new ControlReference(this, field, sheet, text))
    }
  }

  /** Returns the referenced range, or undefined if there is no valid reference. */
  find(field: ReferenceField): Range | undefined {
    return this.references.get(field)?.range
  }

  /**
   * Changes the text of a reference. Not recorded as a change, because for every user it follows from the change of the
   * cells.
   */
  rewrite(field: ReferenceField, sheet: Worksheet, text: string): void {
    const before = this.control.formProps[field]
    // Controls on a sheet that was removed are restored together with the sheet.
    if (text === before || !sheet.workbook.sheetsById.has(sheet.id)) return
    this.putText(field, text)
    restoreOnUndo(sheet, () => {
      this.putText(field, before)
      this.follow(this.control.sheet)
      this.control.redraw()
    })
  }

  private putText(field: ReferenceField, text: string | undefined): void {
    const props = this.control.formProps.copy()
    props[field] = text
    this.control.formProps = props.share()
  }
}
