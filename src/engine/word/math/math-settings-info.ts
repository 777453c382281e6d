import { LimitLocation, MathJustification, OperatorBreak } from './math-kinds'
import type { CMathSettings } from './math-settings'

/** Equation settings of a document, for display. If the document has no settings, all fields are undefined. */
export class CMathSettingsInfo {
  readonly operatorBreak: OperatorBreak | undefined
  readonly justification: MathJustification | undefined
  readonly isDisplayDefault: boolean | undefined
  readonly integralLimits: LimitLocation | undefined
  readonly naryLimits: LimitLocation | undefined
  /** Left margin in mm. */
  readonly leftMargin: number | undefined
  /** Right margin in mm. */
  readonly rightMargin: number | undefined
  /** Indent of continued lines in mm. */
  readonly wrapIndent: number | undefined
  readonly wrapRight: boolean | undefined
  readonly smallFractions: boolean | undefined

  constructor(settings?: Readonly<CMathSettings>) {
    if (!settings) return
    const { Before, After } = OperatorBreak
    const { Beside, UnderOver } = LimitLocation
    this.operatorBreak = settings.operatorBreak === After ? After : Before
    this.justification = settings.justification ?? MathJustification.CentredGroup
    this.isDisplayDefault = settings.isDisplayDefault
    this.integralLimits = settings.integralLimits === Beside ? Beside : UnderOver
    this.naryLimits = settings.naryLimits === Beside ? Beside : UnderOver
    this.leftMargin = settings.leftMargin
    this.rightMargin = settings.rightMargin
    this.wrapIndent = settings.wrapIndent
    this.wrapRight = settings.wrapRight
    this.smallFractions = settings.smallFractions
  }
}
