import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { typeTextIn } from '../blocks/container-typing'
import { runAction } from './actions'
import type { Document } from './document'
import { tickBoxAtCursor } from './form-filling'
import { currentText } from './position-types'

/**
 * Types text at the cursor, given as a string or as code points. In a form, a single space changes the check box at the
 * cursor instead. Returns whether anything was done.
 */
export function typeText(document: Document, text: string | readonly number[]): boolean {
  const characters = typeof text === 'string' ? text : String.fromCodePoint(...text)
  if (characters === '') return false
  if (characters === ' ' && tickBoxAtCursor(document)) return true
  return runAction(document, ActionDescription.TypeText, () => typeTextIn(currentText(document), characters))
}
