/*
 * Checks the builders of pictures and signature lines by creating drawings without a page and
 * reading their stored properties, and for pictures also the recalculated box.
 */
import { expect, test } from 'vitest'
import { c_oZylFill } from '../../../base/constants/drawing-codes'
import { CSignatureLine } from '../../format/signature-line'
import { getLock } from '../../objects/drawing-locks'
import { CPictureShape } from '../../objects/picture/picture-shape'
import { createSignatureLineShape, fillPictureShape } from './drawing-builders'

// If both addresses are given, the first one wins. Its query is cut off before the extension is
// read, so "film.mp4?x=1.y" gives "mp4" and not "y".
test.each([
  [{}, undefined, undefined],
  [{ first: 'https://host/a.b/film.mp4?x=1.y', second: 'sound.wav' }, 7, 'maskFile.mp4'],
  [{ second: 'sound.wav' }, 8, 'maskFile.wav'],
])('a new picture keeps its proportions and contains a record of its film or sound: %j', (media, type, fileName) => {
  const picture = new CPictureShape()
  fillPictureShape(picture, 'poster.png', { x: 1, y: 2, width: 30, height: 20 }, media)
  const { media: named } = picture.props.nonVisual.nvPr
  expect([named?.type, named?.fileName]).toEqual([type, fileName])
  expect([picture.deleted, getLock(picture, 'noChangeAspect')]).toEqual([false, true])
  // Position and size are only read after this, as they are calculated from the stored box.
  picture.recalculate()
  expect([picture.x, picture.y, picture.extX, picture.extY]).toEqual([1, 2, 30, 20])
})

test('a signature line gets its own id, has no outline, and has no fill unless it has a picture', () => {
  const settings = new CSignatureLine({ signer: 'Ada', id: 'old' })
  // A width without a height is ignored, so both sides get the default of 50.8 instead of 70.
  const shape = createSignatureLineShape(settings, undefined, { width: 70 })
  const { signatureLine, spPr } = shape.props
  // The signer is copied, but "old" is replaced by a new GUID of 36 characters.
  expect([signatureLine?.signer, signatureLine?.id?.length]).toEqual(['Ada', 36])
  expect([spPr.xfrm.extX, spPr.xfrm.extY]).toEqual([50.8, 50.8])
  expect([spPr.fill?.type, spPr.ln?.fill?.type]).toEqual([c_oZylFill.FILL_TYPE_NOFILL, c_oZylFill.FILL_TYPE_NOFILL])
  expect(createSignatureLineShape(settings, undefined, { imageAddress: 'line.png' }).props.spPr.fill?.type).toBe(
    c_oZylFill.FILL_TYPE_PICTURE,
  )
})
