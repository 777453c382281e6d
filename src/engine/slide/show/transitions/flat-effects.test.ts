/*
 * Draws single frames of the flat transitions on a real canvas, from a plain red slide to a plain
 * blue one, and reduces each frame to letters that can be compared as text. Each case of the table
 * is drawn halfway and at both ends, where only the old or only the new slide may be seen.
 */
import { createCanvas } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { c_oZylSlideTransitionTypes as types, transitionOptions as options } from '../../model/slide-transition'
import { drawFlatEffect } from './flat-effects'

/**
 * Leaves a margin of the 260 × 200 canvas free on all sides. The odd height makes halves that need
 * rounding.
 */
const rect = { x: 10, y: 6, width: 240, height: 181 }

function slideOf(color: string): HTMLCanvasElement {
  const canvas = createCanvas(rect.width, rect.height)
  const context = canvas.getContext('2d')
  context.fillStyle = color
  context.fillRect(0, 0, rect.width, rect.height)
  return canvas as unknown as HTMLCanvasElement
}

const before = slideOf('#f00')
const after = slideOf('#00f')

/** Returns what is seen at 12 points in three rows: the old slide (o), the new one (n), black (b) or a mixture (m). */
function seenAt(time: number, type: number, option?: number): string {
  const context = createCanvas(260, 200).getContext('2d') as unknown as CanvasRenderingContext2D
  drawFlatEffect({ context, rect, before, after }, type, option, time)
  // The pixel left of the slides must stay transparent. Halfway through a push from the left, the
  // new slide starts at x = -110, so this fails without clipping.
  expect([...context.getImageData(rect.x - 1, rect.y, 1, 1).data]).toEqual([0, 0, 0, 0])
  const look = (column: number, row: number): string => {
    const [x, y] = [rect.x + column * rect.width, rect.y + row * rect.height]
    const [red = 0, , blue = 0] = context.getImageData(Math.round(x), Math.round(y), 1, 1).data
    return red === 255 ? 'o' : blue === 255 ? 'n' : red + blue === 0 ? 'b' : 'm'
  }
  // No point lies on a middle line, where the edges are at half time. For topLeft, new points have
  // column + row below 1: 0.625 + 0.2 is new, 0.875 + 0.2 is old.
  return [0.2, 0.45, 0.8].map(row => [0.125, 0.375, 0.625, 0.875].map(column => look(column, row)).join('')).join(' ')
}

test.each([
  ['Fade', 'smoothly', 'mmmm mmmm mmmm'],
  ['Fade', 'throughBlack', 'bbbb bbbb bbbb'],
  ['Push', 'left', 'nnoo nnoo nnoo'],
  ['Push', 'bottom', 'oooo oooo nnnn'],
  ['Wipe', 'right', 'oonn oonn oonn'],
  ['Wipe', 'top', 'nnnn nnnn oooo'],
  ['Wipe', 'topLeft', 'nnno nnoo nooo'],
  ['Wipe', 'bottomRight', 'ooon oonn onnn'],
  ['UnCover', 'left', 'nnoo nnoo nnoo'],
  ['UnCover', 'topRight', 'nnnn nnnn oonn'],
  ['Cover', 'topRight', 'oonn oonn oooo'],
  ['Split', 'verticalIn', 'noon noon noon'],
  ['Split', 'horizontalOut', 'oooo nnnn oooo'],
  ['Clock', 'clockwise', 'oonn oonn oonn'],
  ['Clock', 'counterclockwise', 'nnoo nnoo nnoo'],
  ['Clock', 'wedge', 'nnnn nnnn oooo'],
  ['Zoom', 'zoomIn', 'oooo onno oooo'],
  ['Zoom', 'zoomOut', 'nnnn noon nnnn'],
  // A file can have an option that doesn't belong to the type.
  ['Push', 'wedge', 'nnoo nnoo nnoo'],
] as const)(
  'the transition %s with the option %s shows the right parts of both slides',
  (name, optionName, halfway) => {
    const [type, option] = [types[name], options[optionName]]
    // Easing keeps 0.5 as it is, so exactly half of the movement is done here.
    expect(seenAt(0.5, type, option)).toBe(halfway)
    expect([seenAt(0, type, option), seenAt(1, type, option)]).toEqual(['oooo oooo oooo', 'nnnn nnnn nnnn'])
  },
)
