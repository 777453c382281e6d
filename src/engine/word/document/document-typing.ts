import { ActionDescription } from '../../common/base/history/zyl-dfh'
import { typeTextIn } from '../blocks/container-typing'
import { runAction } from './actions'
import type { Document } from './document'
import { currentText } from './position-types'

/** Types text at the cursor, given as a string or as code points. Returns whether anything was typed. */
export function typeText(document: Document, text: string | readonly number[]): boolean {
  const characters = typeof text === 'string' ? text : String.fromCodePoint(...text)
  if (characters === '') return false
  return runAction(document, ActionDescription.TypeText, () => typeTextIn(currentText(document), characters))
}
