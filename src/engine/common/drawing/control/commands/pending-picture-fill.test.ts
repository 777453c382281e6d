/*
 * Checks which properties `applyUploadedPicture` replaces once an upload ends. Each property is a
 * stub with a fixed value and a recording setter, so the tests look at what was passed to `set`,
 * or that it wasn't called.
 */
import { expect, test, vi } from 'vitest'
import { CParagraphProps } from '../../../../word/text/props/paragraph-props'
import { CRunProps } from '../../../../word/text/props/run-props'
import { CBullet } from '../../format/bullets'
import { CFillSpec, CPictureFillSpec, solidFillFromRgb } from '../../format/fills'
import { CLineSpec } from '../../format/lines'
import { applyUploadedPicture } from './pending-picture-fill'

const picture = (rasterImageId: string) => new CFillSpec({ fill: new CPictureFillSpec({ rasterImageId }) })
const plain = solidFillFromRgb(1, 2, 3)

/**
 * `set` only records its argument and leaves `value` as it was, so a later call with the same
 * property still finds the old picture.
 */
function held<Value>(value: Value) {
  return { value, set: vi.fn<(next: Value) => void>() }
}

test('an uploaded picture only replaces other pictures, and a failed upload changes nothing', () => {
  const [fill, other] = [held(picture('old')), held(plain)]
  applyUploadedPicture({ fill }, 'error')
  expect(fill.set).not.toHaveBeenCalled()
  applyUploadedPicture({ fill }, 'new')
  // This fill is a plain colour, so its setter must not run although the upload succeeded.
  applyUploadedPicture({ fill: other }, 'new')
  expect([fill.set.mock.calls[0]?.[0].isEqual(picture('new')), other.set.mock.calls]).toEqual([true, []])
})

test('an uploaded picture fills the line instead of the shape, and the text of a paragraph instead of the table', () => {
  const [fill, table] = [held(picture('old')), held(picture('old'))]
  const line = held(new CLineSpec({ fill: picture('old') }))
  applyUploadedPicture({ fill, line }, 'new')
  expect([fill.set.mock.calls.length, line.set.mock.calls[0]?.[0].fill?.isEqual(picture('new'))]).toEqual([0, true])
  // The paragraph has no picture to replace, but its presence alone keeps the table's picture.
  // Without it, the next call reaches the table.
  applyUploadedPicture({ isForText: true, paragraph: held(new CParagraphProps()), table }, 'new')
  expect(table.set).not.toHaveBeenCalled()
  applyUploadedPicture({ isForText: true, table }, 'new')
  expect(table.set).toHaveBeenCalledOnce()
})

test('an uploaded picture replaces those in the text and the bullet of a paragraph', () => {
  const Bullet = new CBullet()
  Bullet.pictureId = 'old'
  const paragraph = held(new CParagraphProps({ Bullet, DefaultRunPr: new CRunProps({ Unifill: picture('old') }) }))
  applyUploadedPicture({ isForText: true, isForBullet: true, paragraph }, 'new')
  const { Bullet: bullet, DefaultRunPr } = paragraph.set.mock.calls[0]![0]
  // Text and bullet must arrive in one call of `set`, because each call passes a whole copy of the
  // paragraph properties.
  expect([bullet?.pictureId, DefaultRunPr?.Unifill?.isEqual(picture('new'))]).toEqual(['new', true])
})
