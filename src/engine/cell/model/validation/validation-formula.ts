import { record, string } from '../../../common/base/records/records'

/** A number, a quoted text or a formula without "=". Relative references are relative to the first cell of the rule. */
export class ValidationFormula extends record({ text: string }, 'flags') {}
