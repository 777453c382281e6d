/** Macros and custom functions, which share one text in files. They are saved again, but never run. */
import { workbookRecords } from './record-kinds'
import { WorkbookRecord } from './record-numbers'

workbookRecords.register(WorkbookRecord.Macros, {
  write({ macros, customFunctions }, { stream }) {
    const text = joinMacros(macros, customFunctions.text)
    if (text !== undefined) stream.writeStringBytes(text)
  },
  read(workbook, { stream, purpose }) {
    if (purpose !== 'document') return
    const text = stream.readStringBytes(stream.bytesLeft)
    const { customFunctions, ...macros } = parseObject(text) ?? {}
    workbook.customFunctions.text = customFunctions === undefined ? undefined : JSON.stringify(customFunctions)
    workbook.macros = parseObject(text) ? JSON.stringify(macros) : text
  },
})

/** Returns undefined if the text is not a JSON object. */
function parseObject(text: string): { readonly customFunctions?: unknown } | undefined {
  try {
    const parsed: unknown = JSON.parse(text)
    return typeof parsed === 'object' && parsed !== null && !Array.isArray(parsed) ? parsed : undefined
  } catch {
    return undefined
  }
}

function joinMacros(macros: string | undefined, functions: string | undefined): string | undefined {
  if (functions === undefined) return macros
  const rest = parseObject(macros || '{}')
  return rest ? JSON.stringify({ ...rest, customFunctions: JSON.parse(functions) }) : macros
}
