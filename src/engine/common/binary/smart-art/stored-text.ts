/**
 * Diagrams as text, the form that galleries and scripts use: one line with the shapes, and one with the data and
 * definitions. Both are in base64.
 */
import { decodeBase64 } from '../../base/base64'
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { runWithoutHistory } from '../../base/history/run-without-history'
import { MemoryStream } from '../../base/memory-stream'
import { setXfrmWithDefaults } from '../../drawing/objects/drawing-size'
import type { CSmartArtDrawing } from '../../SmartArts/smartart-drawing'
import { DrawingContentLoader } from '../drawing/content-loader'
import { readDiagram } from './diagram-records'

/**
 * Reads `text` into a new diagram. `drawingOnly` leaves out the data and definitions. Returns false if the text is not
 * a diagram.
 */
export function loadFromBase64(diagram: CSmartArtDrawing, text: string, drawingOnly = false): boolean {
  const parts = text.split('\n').slice(0, drawingOnly ? 1 : 2)
  const decoded = parts.map(part => decodeBase64(part.trim()))
  if (decoded.length < (drawingOnly ? 1 : 2)) return false
  const bytes = new MemoryStream()
  for (const part of decoded) {
    if (!part || part.length === 0) return false
    bytes.writeBytes(part)
  }
  const all = bytes.getData()
  const loader = new DrawingContentLoader()
  loader.read(new BinaryStreamReader(all), all.length, undefined, state => readDiagram(state, diagram))
  loader.end()
  const { drawingPart: part } = diagram
  if (!part) return false
  // The diagram gets the size that its shapes were laid out for.
  runWithoutHistory(() => setXfrmWithDefaults(diagram, part.props.spPr.xfrm))
  return true
}
