/**
 * Settings of text fields, for editing a form. Functions that change them must be called in an undo step. If such a
 * function returns a value, this tells whether anything has changed.
 */
import { PdfActionType, PdfFieldFlag, PdfTriggerType } from '../module/pdf-codes'
import type { CPdfField } from './field'
import { scriptOf, setActions } from './field-actions'
import { readFieldMeta, type FieldMeta } from './field-meta'
import { CPdfAction, dataFields, widgetFields } from './field-props'
import { putValue } from './field-values'
import { runScript } from './form-steps'
import { FormEvent } from './scripts/script-event'
import { getFormatKind, PdfFormatKind } from './text-formats'
import type { CPdfTextField } from './text-field'

function setFlag(field: CPdfField, flag: number, isOn: boolean): void {
  const { flags = 0 } = field.fieldData
  dataFields.flags.set(field.holder, isOn ? flags | flag : flags & ~flag)
}

/** Sets whether each character has its own cell. This needs a character limit. */
export function setComb(field: CPdfTextField, isOn: boolean): boolean {
  const { maxCharacters = 0 } = field.fieldData
  if (field.hasFlag(PdfFieldFlag.Comb) === isOn || (isOn && maxCharacters === 0)) return false
  setFlag(field, PdfFieldFlag.Comb, isOn)
  return true
}

/**
 * Sets whether the field can have several lines. This is refused for passwords, for text in cells, and for formats such
 * as numbers.
 */
export function setMultiline(field: CPdfTextField, isOn: boolean): boolean {
  const kind = getFormatKind(field)
  const isPlain = kind === PdfFormatKind.None || kind === PdfFormatKind.Custom
  const isRefused = isOn && (field.isPassword || field.hasFlag(PdfFieldFlag.Comb))
  if (field.hasFlag(PdfFieldFlag.Multiline) === isOn || !isPlain || isRefused) return false
  setFlag(field, PdfFieldFlag.Multiline, isOn)
  if (!isOn) putValue(field, field.valueText.replaceAll('\r', ''))
  return true
}

/** Returns the arguments of the range check for entries, or undefined if the field has no such check. */
export function getValidateArguments(field: CPdfField): readonly unknown[] | undefined {
  const script = scriptOf(field, PdfTriggerType.Validate)
  if (!script.startsWith('AFRange_Validate')) return undefined
  const [, group] = /\(([^)]+)\)/.exec(script) ?? []
  return group?.split(/,\s*/).map(part => readArgument(part.trim())) ?? []
}

const words: ReadonlyMap<string, unknown> = new Map<string, unknown>([
  ['true', true],
  ['false', false],
  ['null', null],
])

function readArgument(text: string): unknown {
  if (words.has(text)) return words.get(text)
  if (text !== '' && Number.isFinite(Number(text))) return Number(text)
  return /^(["'])(.*)\1$/.exec(text)?.[2] ?? text
}

function setMeta(field: CPdfField, change: FieldMeta): void {
  widgetFields.meta.set(field, JSON.stringify({ ...readFieldMeta(field), ...change }))
}

function setScript(field: CPdfField, trigger: PdfTriggerType, script: string): void {
  const action = new CPdfAction({ trigger, kind: PdfActionType.Script, script }).share()
  setActions(field, trigger, script === '' ? [] : [action])
}

const quoted = (text: string): string =>
  JSON.stringify(text).replaceAll(/[\u2028\u2029]/g, sign => `\\u${sign.charCodeAt(0).toString(16)}`)

const isColor = (level: number): string =>
  `color.convert(event.target.textColor, "RGB").slice(1).every(function (part) { return Math.abs(part - ${level}) < 0.005 })`
const grey = '["RGB", 0.500000, 0.500000, 0.500000]'
const black = '["RGB", 0.000000, 0.000000, 0.000000]'

/** Sets a grey text that an empty field shows. It is saved as scripts, so that other programs show it too. */
export function setPlaceholder(field: CPdfTextField, text: string): void {
  const { form } = field
  const { placeholder: before } = readFieldMeta(field)
  const clear = (hint: string): string =>
    `if (event.target.value == ${quoted(hint)} && ${isColor(0.5)}) { event.target.value = ""; event.target.textColor = ${black} }`
  const show = `if (event.target.value == "") { event.target.textColor = ${grey}; event.target.value = ${quoted(text)} }`
  const run = (name: 'Focus' | 'Blur', script: string): void => {
    if (form) runScript(form, script, () => new FormEvent(name, field))
  }
  if (before) run('Focus', clear(before))
  setMeta(field, { placeholder: text || undefined })
  setScript(field, PdfTriggerType.Focus, text === '' ? '' : clear(text))
  setScript(field, PdfTriggerType.Blur, text === '' ? '' : show)
  if (text !== '') run('Blur', show)
}

/** Sets the pattern that entries must match. An invalid pattern is ignored. */
export function setRegularExpression(field: CPdfTextField, pattern: string): void {
  setMeta(field, { regular: pattern || undefined })
  const check =
    `if (event.value != "" && ${isColor(0)}) ` +
    `{ try { event.rc = new RegExp(${quoted(pattern)}).test(event.value) } catch (error) { event.rc = true } }`
  setScript(field, PdfTriggerType.Validate, pattern === '' ? '' : check)
  if (pattern === '') return
  setScript(field, PdfTriggerType.Format, '')
  setScript(field, PdfTriggerType.Keystroke, '')
}
