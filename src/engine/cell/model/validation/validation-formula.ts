import { record, string } from '../../../common/base/records/records'

/** A number, a quoted text or a formula without "=", as the first of the rule's cells reads it. */
export class ValidationFormula extends record({ text: string }, 'flags') {}
