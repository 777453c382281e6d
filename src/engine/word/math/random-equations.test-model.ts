import type { Random } from '../../../../test/random'
import { randomBytes } from '../../../../test/random-records'
import { BinaryStreamReader } from '../../common/base/binary-stream-reader'
import type { ParagraphItem } from '../text/item-contract'
import { CRunProps } from '../text/props/run-props'
import { addText } from '../text/run/run-content'
import './all-math'
import { CEquation } from './equation'
import { MathJustification, MathKind } from './math-kinds'
import { buildMathObject, type CMathObject } from './objects/math-object'
import { createMathSlot, slotArgumentSize, type CMathSlot } from './slot/math-slot'
import { CMathRunProps, createMathRun, newMathRunProps } from './text/math-run-props'

/**
 * Returns an equation with random nested objects and random properties. `depth` is the largest number of nested
 * objects.
 */
export function randomEquation(random: Random, depth = 3): CEquation {
  const equation = new CEquation()
  equation.justification = random.pick(undefined, ...Object.values(MathJustification))
  equation.fill([randomSlot(random, depth)]).correctContent()
  return equation
}

function randomSlot(random: Random, depth: number): CMathSlot {
  const items: ParagraphItem[] = [randomRun(random)]
  for (let count = depth > 0 ? random.below(3) : 0; count > 0; count--) {
    items.push(randomObject(random, depth), randomRun(random))
  }
  const slot = createMathSlot()
  slot.takeOut(0, 1)
  slotArgumentSize.put(slot, random.pick(0, 0, 0, -1, 1))
  return slot.fill(items)
}

function randomRun(random: Random) {
  const math = new CMathRunProps().read(new BinaryStreamReader(randomBytes(random)))
  const run = createMathRun(undefined, random.pick(true, false) ? math.share() : undefined)
  if (random.below(4) === 0) {
    run.pr = newMathRunProps
      .copy()
      .merge(new CRunProps({ FontSize: random.pick(8, 20), Bold: true }))
      .share()
  }
  addText(run, random.pick('', 'x', 'a+b', '=', '&=2', 'sin', '𝔸g'))
  return run
}

function randomObject(random: Random, depth: number): CMathObject {
  const kind = random.pick(...Object.values(MathKind))
  const { props } = buildMathObject(kind)
  const read = props.copy().read(new BinaryStreamReader(randomBytes(random)))
  const hasManySlots = kind === MathKind.Matrix || kind === MathKind.EquationArray || kind === MathKind.Delimiter
  const count = hasManySlots ? 1 + random.below(5) : buildMathObject(kind).content.length
  const slots = Array.from({ length: count }, () => randomSlot(random, depth - 1))
  return buildMathObject(kind, { props: read.share(), slots })
}
