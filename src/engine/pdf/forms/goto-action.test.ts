/*
 * Checks the zoom that `zoomOf` computes for several kinds of destination, on an upright page and
 * on the same page after a quarter turn.
 */
import { expect, test } from 'vitest'
import { PdfDestinationKind } from '../module/pdf-codes'
import { CPdfAction } from './field-props'
import { zoomOf } from './goto-action'

const { XYZ, Fit, FitH, FitV, FitR } = PdfDestinationKind

test.each([
  // Destination, and zoom without and with a quarter turn of the page.
  ['fits it into the view', { destination: Fit }, 0.5, 0.75],
  ['fits its width', { destination: FitH }, 1.5, 0.75],
  ['fits its height', { destination: FitV }, 0.5, 1],
  ['fits an area of it', { destination: FitR, left: 100, top: 200, right: 250, bottom: 250 }, 3, 2],
  ['keeps the zoom at a position', { destination: XYZ, left: 100, top: 200 }, undefined, undefined],
] as const)('a button that leads to a page %s', (_name, action, upright, turned) => {
  // At 96/72 pixels per point the upright page takes 400 by 800 pixels, so this view gives 1.5
  // across and 0.5 down.
  const zooms = ([0, 90] as const).map(rotation =>
    zoomOf(new CPdfAction(action), { width: 300, height: 600, rotation }, { width: 600, height: 400 }),
  )
  expect(zooms).toEqual([upright, turned])
})
