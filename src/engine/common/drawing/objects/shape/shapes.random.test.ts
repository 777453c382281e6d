/*
 * Applies random edits to two shapes and checks that copying, undoing, redoing and replaying the
 * changes elsewhere lead to the same result. A seeded generator picks the shape and the edit at
 * each step, so a failing seed can be run again with the same choices. Stored bytes are compared
 * exactly for undo and redo, while the visible look is compared after rounding. The replay builds
 * the same starting shapes a second time and loads the changes taken from the first history.
 */
import { beforeEach, expect, test } from 'vitest'
import { installTestFonts } from '../../../../../../test/fonts'
import { Random } from '../../../../../../test/random'
import { moveCursorToEnd, moveCursorToStart } from '../../../../word/blocks/container-cursor'
import { typeTextIn } from '../../../../word/blocks/container-typing'
import { addNewParagraph, removeSelected } from '../../../../word/blocks/enter-and-delete'
import { applyingToAll } from '../../../../word/blocks/container-selection'
import { changeFontSize } from '../../../../word/blocks/format-commands'
import { loadChanges } from '../../../base/co-editing/load-changes'
import { TextAnchor, TextAutofit, VerticalText } from '../../../base/constants/drawing-codes'
import { History, useHistory } from '../../../base/history/history'
import { changeBytes } from '../../../base/history/sent-changes'
import { objectRegistry } from '../../../base/object-registry'
import { resetEngine } from '../../../base/reset-engine'
import { solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { CTextAutofit } from '../../format/text-body-properties'
import { presetGeometry } from '../../geometry/preset-geometries'
import { textBodyFields } from '../../shape-text/shape-text-body'
import { fitToText } from '../../shape-text/text-autofit'
import { drawingFields, shapeFields, transformFields } from '../drawing-props'
import type { Shape } from './shape'
import { addTextContent } from './shape-factory'
import { bytesOf, shapeWith, textOf } from './shapes.test-model'

beforeEach(() => {
  resetEngine()
  installTestFonts('gg')
})

/**
 * Both calls must build the same shapes in the same order, because changes recorded on the first
 * set are loaded into the second. The call resets the engine, so the bytes to be sent have to be
 * taken from the first history beforehand.
 */
function openShapes(): { shapes: readonly Shape[]; history: History } {
  resetEngine()
  installTestFonts('gg')
  const history = useHistory(new History())
  const shapes = objectRegistry.whileLoading(() => [
    shapeWith('Some text\nin two paragraphs'),
    shapeWith('', { preset: 'ellipse', box: [0, 0, 30, 20] }),
  ])
  return { shapes, history }
}

/**
 * Kinds 0 to 9 have a branch each, and 10 ends in the last one. Text content is added even before
 * edits of fill or size, so the last branch can rely on a text body, also in the ellipse, which
 * starts without text.
 */
function edit(shape: Shape, random: Random): void {
  const text = addTextContent(shape)
  const kind = random.below(11)
  if (kind === 0) typeTextIn(text, random.pick('a', 'long words ', 'x '))
  else if (kind === 1) addNewParagraph(text)
  else if (kind === 2) removeSelected(text, random.pick('backwards', 'forwards'))
  else if (kind === 3) moveCursorToStart(text)
  else if (kind === 4) moveCursorToEnd(text)
  else if (kind === 5) applyingToAll(text, () => changeFontSize(text, random.pick(true, false)))
  else if (kind === 6) shapeFields.fill.set(shape, random.pick(undefined, solidFillFromRgb(random.below(256), 0, 0)))
  else if (kind === 7) shapeFields.ln.set(shape, random.pick(undefined, new CLineSpec({ w: 9525 * random.below(5) })))
  else if (kind === 8) transformFields.extX.set(shape, 10 + random.below(60))
  else if (kind === 9) shapeFields.geometry.set(shape, presetGeometry(random.pick('rect', 'star5', 'cube')))
  else {
    // The properties are changed in a copy and put back through the field, so that the history
    // learns of the change. Changing them in place would leave nothing to undo or send.
    const bodyPr = shape.textBody!.props.bodyPr.copy()
    bodyPr.anchor = random.pick(TextAnchor.t, TextAnchor.b, undefined)
    bodyPr.vert = random.pick(undefined, VerticalText.vert)
    bodyPr.numCol = random.pick(undefined, 2)
    const { normAutofit, spAutoFit } = TextAutofit
    bodyPr.textFit = random.pick(undefined, new CTextAutofit({ type: random.pick(normAutofit, spAutoFit) }))
    textBodyFields.bodyPr.set(shape.textBody!, bodyPr)
  }
  fitToText(shape)
}

/** Returns everything that is visible of a shape, for comparisons. */
function lookOf(shape: Shape): unknown {
  // Edits change the stored data, while brush, pen, bounds and line positions are derived from it,
  // so they have to be brought up to date first.
  shape.recalculate()
  const { brush, pen, bounds, extX, extY, shownText } = shape
  const lines = shape.getParagraphs().map(({ lines }) => lines.map(({ top, bottom }) => [top, bottom]))
  const { transform, measured } = shownText ?? {}
  // The round trip through JSON leaves plain data and turns undefined entries of the array into
  // null, so only values are compared, not classes.
  return JSON.parse(
    JSON.stringify([brush?.getRGBAColor(), pen?.w, bounds, extX, extY, transform, measured, lines, textOf(shape)]),
  )
}

/**
 * Keeps four decimals, so 12.34567 becomes 12.3457. Tiny differences of floating-point arithmetic
 * then don't make two looks unequal.
 */
function rounded(look: unknown): unknown {
  return JSON.parse(
    JSON.stringify(look, (_, value) => (typeof value === 'number' ? Math.round(value * 1e4) / 1e4 : value)),
  )
}

test.each([1, 2, 3, 4, 5, 6])(
  'random edits of shapes can be copied, undone, redone and sent to another user, seed %i',
  seed => {
    const random = new Random(seed)
    const { shapes, history } = openShapes()
    const start = bytesOf(shapes)
    for (let step = 0; step < 25; step++) {
      history.createPoint()
      edit(shapes[random.below(shapes.length)]!, random)
    }
    const end = bytesOf(shapes)
    const looks = rounded(shapes.map(lookOf))
    const copies = shapes.map(shape => {
      const copy = shape.copy()
      // The copy needs the page of its original, since theme colours are worked out from there.
      drawingFields.parent.put(copy, shape.parent)
      return copy
    })
    expect(rounded(copies.map(lookOf))).toEqual(looks)

    // Undo goes back in one go and redo returns point by point. The creation of the shapes must
    // not be undone here, as the starting bytes already contain them.
    history.undo({ all: true })
    expect(bytesOf(shapes)).toBe(start)
    while (history.canRedo()) history.redo()
    expect(bytesOf(shapes)).toBe(end)
    expect(rounded(shapes.map(lookOf))).toEqual(looks)

    // Taken after everything was redone, so that the changes describe the final state.
    const sent = changeBytes(history)
    const other = openShapes()
    expect(loadChanges(other.history, sent).skipped).toBe(0)
    expect(other.shapes.map(textOf)).toEqual(shapes.map(textOf))
    expect(rounded(other.shapes.map(lookOf))).toEqual(looks)
  },
)
