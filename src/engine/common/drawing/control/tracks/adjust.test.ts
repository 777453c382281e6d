/*
 * Checks that dragging an adjustment handle of a preset shape puts the handle where the pointer
 * is. For each handle, a helper changes the guides directly and recalculates the outline, which
 * gives a point that the handle can really reach. A track on a fresh shape is then dragged to that
 * point, and its own handle point has to match.
 */
import { expect, test } from 'vitest'
import { CalculatedGeometry, type CalculatedHandle } from '../../geometry/calculated-geometry'
import { GeometryBuilder } from '../../geometry/geometry'
import { numberOf } from '../../geometry/guide-formulas'
import { getPresetNames, presetGeometry, wholeGeometry } from '../../geometry/preset-geometries'
import { shapeWith } from '../../objects/shape/shapes.test-model'
import { CPolarAdjustmentTrack, CXYAdjustmentTrack } from './adjust'

const width = 60
const height = 40
/** Largest change of a guide: 30 % of the shape's size, or half a degree. */
const farthest = 30_000

/**
 * Returns a handle after its guides were moved towards their limits by `part`, from -1 (lowest value) to 1 (highest
 * value).
 */
function placeOnItsWay(preset: string, polar: boolean, index: number, part: number): CalculatedHandle | undefined {
  const geometry = presetGeometry(preset)
  const handlesOf = (outline: CalculatedGeometry) => (polar ? outline.polarHandles : outline.xyHandles)
  const handle = handlesOf(new CalculatedGeometry(geometry, width, height))[index]
  const builder = new GeometryBuilder(geometry)
  const move = (name: string | undefined, least = 0, most = 0): void => {
    if (name === undefined) return
    const value = numberOf(wholeGeometry(geometry).adjustments?.find(adjustment => adjustment.name === name)?.value)
    // A guide at 50000 with limits 0 and 100000 has room 50000, cut to 30000, so a part of 0.7
    // gives 71000 and -0.5 gives 35000. Room below zero counts as none, so a value beyond its
    // limit stays put.
    const room = part < 0 ? value - least : most - value
    builder.setAdjValue(name, String(value + part * Math.min(Math.max(room, 0), farthest)))
  }
  move(handle?.first, handle?.firstMin, handle?.firstMax)
  move(handle?.second, handle?.secondMin, handle?.secondMax)
  return handlesOf(new CalculatedGeometry(builder.build(), width, height))[index]
}

test('every handle of every preset shape follows the pointer', () => {
  const missed: string[] = []
  for (const preset of getPresetNames()) {
    const { xyHandles, polarHandles } = new CalculatedGeometry(presetGeometry(preset), width, height)
    for (const polar of [false, true]) {
      for (const index of (polar ? polarHandles : xyHandles).keys()) {
        const shape = shapeWith('', { preset, box: [0, 0, width, height] })
        const hit = { polar, index, isOfText: false }
        // One track serves all three parts, but each target starts from the preset's own values,
        // so the moves don't add up.
        const track = polar ? new CPolarAdjustmentTrack(shape, hit) : new CXYAdjustmentTrack(shape, hit)
        for (const part of [0.7, -0.5, 0.2]) {
          const target = placeOnItsWay(preset, polar, index, part)
          if (!target) continue
          track.track(target.x, target.y)
          const { x, y } = track.handlePoint
          const distance = Math.hypot(x - target.x, y - target.y)
          // The negated comparison also reports a distance of NaN, which `distance >= 0.01` would
          // let pass.
          if (!(distance < 0.01)) missed.push(`${preset} ${polar ? 'polar' : 'xy'} ${index} ${part}: ${distance}`)
        }
      }
    }
  }
  expect(missed).toEqual([])
})
