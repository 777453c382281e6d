/**
 * Measures a report of 1,000 pages as JSON and as a file. Writing JSON may take three times as long as writing the
 * file, and reading it four times as long.
 */
import { readDocyFile } from '../src/engine/common/binary/word/docy-file-reader'
import { writeDocyFile } from '../src/engine/common/binary/word/docy-file-writer'
import { runWithoutHistory } from '../src/engine/common/base/history/run-without-history'
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { CJsonReader } from '../src/engine/common/json/json-reader'
import { CJsonWriter } from '../src/engine/common/json/json-writer'
import { readJson } from '../src/engine/common/json/read-json'
import { writeDocument } from '../src/engine/common/json/text/document'
import { fillReport } from '../src/editor91/debug/sample-files/report'
import { Document } from '../src/engine/word/document/document'
import { medianTime } from './support/measure'

const newDocument = () => objectRegistry.whileLoading(() => new Document())

const document = newDocument()
// Filling the report isn't recorded, so the document carries no undo data of 1,000 pages.
runWithoutHistory(() => fillReport(document, 1000))

/**
 * Runs `step` once untimed and then takes the median time. The result is that of the last run,
 * which the next measurement can use as its input. Exceeding `most` only adds a note to the
 * output.
 */
function measure<Result>(what: string, step: () => Result, most = Infinity): { result: Result; time: number } {
  let result = step()
  const time = medianTime(() => (result = step()), 5)
  console.log(`${what.padEnd(20)} ${time.toFixed(0).padStart(6)} ms${time > most ? ', too slow' : ''}`)
  return { result, time }
}

const file = measure('file written', () => writeDocyFile(document))
const opened = measure('file read', () => readDocyFile(file.result, newDocument()))
const everything = { numbering: true, styles: true }
/**
 * The limit depends on the machine, since it comes from the file just written: 200 ms for the file
 * allow 600 ms for the JSON. The order of the measurements is therefore fixed.
 */
const json = measure(
  'JSON written',
  () => JSON.stringify(writeDocument(new CJsonWriter(), document, everything)),
  3 * file.time,
)
// As with the file, every run reads into a new document, whose creation is part of both times.
measure('JSON read', () => readJson(new CJsonReader({ document: newDocument() }), json.result), 4 * opened.time)
console.log(`${(json.result.length / 1e6).toFixed(1)} MB`)
