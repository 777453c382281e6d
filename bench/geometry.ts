/**
 * Measures the outline that a drag calculates at every move, and the hit test that a press runs for every drawing of a
 * sheet.
 */
import { objectRegistry } from '../src/engine/common/base/object-registry'
import { CalculatedGeometry } from '../src/engine/common/drawing/geometry/calculated-geometry'
import { hitInBounds } from '../src/engine/common/drawing/objects/drawing-hit-tests'
import { drawingFields, shapeFields, transformFields } from '../src/engine/common/drawing/objects/drawing-props'
import { GeometryBuilder } from '../src/engine/common/drawing/geometry/geometry'
import { programOf } from '../src/engine/common/drawing/geometry/outline-program'
import { CPackedPath } from '../src/engine/common/drawing/geometry/packed-path'
import { CPictureShape } from '../src/engine/common/drawing/objects/picture/picture-shape'
import { getPresetNames, presetGeometry } from '../src/engine/common/drawing/geometry/preset-geometries'

/**
 * Runs a quarter of the calls untimed first, with the same indexes from 0: a count of 500 means
 * 125 calls to warm up and 500 timed ones.
 */
function printTime(what: string, count: number, run: (index: number) => unknown): void {
  for (let i = 0; i < count / 4; i++) run(i)
  const start = performance.now()
  for (let i = 0; i < count; i++) run(i)
  const microseconds = ((performance.now() - start) * 1000) / count
  console.log(`${what}: ${microseconds.toFixed(2)} µs`)
}

for (const name of ['roundRect', 'rightArrow', 'gear9']) {
  const geometry = presetGeometry(name)
  const { guides } = programOf(geometry)
  // The width runs from 10 to 16, so no call has the same size as the one before it and a result
  // kept for the last size is of no use.
  printTime(`guides of ${name}`, 200_000, i => void guides.evaluate(10 + (i % 7), 20))
  const calculated = new CalculatedGeometry(geometry, 10, 10)
  printTime(`outline of ${name}`, 200_000, i => {
    calculated.calculate(geometry, 10 + (i % 7), 20)
    return calculated.paths
  })
}
let pathCount = 0
const all = getPresetNames().map(name => new CalculatedGeometry(presetGeometry(name), 10, 10))
printTime('outlines of all presets', 500, i => {
  // One run goes through all presets, so the printed time is that of the whole set and not of a
  // single outline.
  for (const calculated of all) {
    calculated.calculate(calculated.geometry, 10 + (i % 7), 20)
    pathCount += calculated.paths.length
  }
})

const commandCount = 40_000
printTime(`an outline of ${commandCount} commands, built`, 20, () => {
  const builder = new GeometryBuilder().startPath()
  for (let i = 0; i < commandCount; i++) builder.addPathCommand(2, i, i)
  builder.build()
})

const drawingCount = 10_000
/**
 * The rectangles are 10 by 10 but only 1 apart in x, so they overlap heavily. Index 3095 lies at x
 * = 95, y = 15.475 and contains the point (100, 25) of the hit test below. The recalculation comes
 * last, after all fields have their values.
 */
function placeRectangle(index: number): CPictureShape {
  const drawing = new CPictureShape()
  transformFields.offX.put(drawing, index % 200)
  transformFields.offY.put(drawing, index / 200)
  transformFields.extX.put(drawing, 10)
  transformFields.extY.put(drawing, 10)
  shapeFields.geometry.put(drawing, presetGeometry('rect'))
  drawingFields.deleted.put(drawing, false)
  drawing.recalculate()
  return drawing
}
// Creates what is set up only once, such as shared geometry, so that it isn't counted in the
// memory of the drawings.
placeRectangle(0)
// `gc` exists only if node runs with --expose-gc. Without it, the result includes garbage, and the
// output says so.
globalThis.gc?.()
const before = process.memoryUsage().heapUsed
// The drawings are created as when a document is opened.
const drawings = objectRegistry.whileLoading(() =>
  Array.from({ length: drawingCount }, (_, index) => placeRectangle(index)),
)
globalThis.gc?.()
const bytes = (process.memoryUsage().heapUsed - before) / drawingCount
console.log(
  `a placed rectangle: ${bytes.toFixed(0)} bytes${globalThis.gc ? '' : ' and its garbage (run node with --expose-gc)'}`,
)

let hits = 0
printTime('hitInBounds', 5_000_000, i => {
  const drawing = drawings[i % drawingCount]
  if (drawing && hitInBounds(drawing, 100, 25)) hits++
})
// Without a hit, only the quick rejections might have been measured.
if (hits === 0) throw new Error('Nothing was hit')

/**
 * The path is never emptied: the warm-up adds 250,000 commands and the timed calls a million more.
 * The average includes the cost of enlarging its storage.
 */
const path = new CPackedPath()
printTime('a command of a packed path that grows to a million', 1_000_000, i => path.lnTo(i, i))
