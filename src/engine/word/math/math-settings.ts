import { lazy } from '../../common/base/lazy'
import { bool, byte, double, enumeration, record, string } from '../../common/base/records/records'
import { LimitLocation, mathFontName, MathJustification, OperatorBreak } from './math-kinds'

/** Settings of a document for its equations. Lengths are in mm. */
export class CMathSettings extends record({
  operatorBreak: enumeration(OperatorBreak).default(OperatorBreak.Before),
  /**
   * Signs at the end of a line and at the start of the next one if a minus sign is repeated there, as numbered in
   * files.
   */
  subtractionBreak: byte,
  justification: enumeration(MathJustification).default(MathJustification.CentredGroup),
  isDisplayDefault: bool.default(true),
  spaceBetween: double,
  integralLimits: enumeration(LimitLocation).default(LimitLocation.Beside),
  spaceInside: double,
  leftMargin: double,
  font: string.default(mathFontName),
  naryLimits: enumeration(LimitLocation).default(LimitLocation.UnderOver),
  spaceAfter: double,
  spaceBefore: double,
  rightMargin: double,
  smallFractions: bool.default(false),
  /** Distance from the start of the first line to the start of the others. */
  wrapIndent: double.default(25.4),
  /** Whether the lines after the first are aligned to the right. */
  wrapRight: bool.default(false),
}) {}

/** Settings for text outside of documents, and for documents without settings. */
const defaultMathSettings = lazy((): Readonly<CMathSettings> => new CMathSettings().setDefaults().share())

const completed = new WeakMap<Readonly<CMathSettings>, Readonly<CMathSettings>>()

/** Returns the settings of a document, with default values for those that are not set. */
export function compiledMathSettings(documentSettings: Readonly<CMathSettings> | undefined): Readonly<CMathSettings> {
  if (!documentSettings) return defaultMathSettings()
  let settings = completed.get(documentSettings)
  if (!settings)
    completed.set(documentSettings, (settings = defaultMathSettings().copy().merge(documentSettings.copy()).share()))
  return settings
}
