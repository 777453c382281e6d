import { lazy } from '../../common/base/lazy'
import { bool, byte, double, enumeration, record, string } from '../../common/base/records/records'
import { LimitLocation, mathFontName, MathJustification, OperatorBreak } from './math-kinds'

/** How a document shows its equations. Lengths are in mm. */
export class CMathSettings extends record({
  operatorBreak: enumeration(OperatorBreak).default(OperatorBreak.Before),
  /** Which signs stand at both ends when a subtraction is repeated: as the file has it. */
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
  /** From the start of the first line to that of the others. */
  wrapIndent: double.default(25.4),
  /** The lines behind the first stand at the right. */
  wrapRight: bool.default(false),
}) {}

/** Of texts that stand in no document, and of documents that say nothing. */
const defaultMathSettings = lazy((): Readonly<CMathSettings> => new CMathSettings().setDefaults().share())

const completed = new WeakMap<Readonly<CMathSettings>, Readonly<CMathSettings>>()

/** What holds for equations: the settings of their document, with the defaults where it says nothing. */
export function compiledMathSettings(given: Readonly<CMathSettings> | undefined): Readonly<CMathSettings> {
  if (!given) return defaultMathSettings()
  let settings = completed.get(given)
  if (!settings) completed.set(given, (settings = defaultMathSettings().copy().merge(given.copy()).share()))
  return settings
}
