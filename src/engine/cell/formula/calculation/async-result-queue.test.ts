/*
 * Drives the queue with simulated formulas, where a host stub records what the queue asks for.
 * Each formula calls through the queue, gets "#GETTING_DATA" first and is calculated again once
 * its result is delivered. The tests compare the final values, the order of the log and how often
 * requests were started.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { errorValue } from '../error-value'
import type { ParsedFormula } from '../formula-owner'
import type { Operand } from '../operand-types'
import { NumberOperand } from '../value-operands'
import { AsyncResultQueue, type Evaluation } from './async-result-queue'

afterEach(() => void vi.useRealTimers())

const toOperand = (value: unknown) => new NumberOperand(Number(value))
const shown = (operand: Operand | undefined) => operand && 'value' in operand && operand.value

/**
 * Simulates formulas that make asynchronous calls. Each recalculation calculates the formulas that are marked as dirty.
 */
function formulasWithCalls(...formulas: ((call: (start: () => Promise<unknown>) => Operand) => Operand)[]) {
  const log: string[] = []
  const values: unknown[] = []
  // All evaluations have the same distance 0,0, so the queue tells their answers apart only by the
  // `formula` object.
  const evaluations = formulas.map((_, i): Evaluation => ({
    formula: { listenerId: i } satisfies Partial<ParsedFormula> as unknown as ParsedFormula,
    rows: 0,
    columns: 0,
  }))
  const dirty = new Set(evaluations)
  const calculateDirty = () => {
    for (const evaluation of dirty) {
      const i = evaluations.indexOf(evaluation)
      values[i] = shown(
        queue.runEvaluation(evaluation, () => formulas[i]!(start => queue.request('', start, toOperand))),
      )
    }
    dirty.clear()
  }
  const queue: AsyncResultQueue = new AsyncResultQueue({
    isGivenUp: () => false,
    markEvaluationDirty: evaluation => void dirty.add(evaluation),
    recalculate() {
      log.push('recalculated')
      calculateDirty()
    },
    redraw: () => void log.push('drawn'),
  })
  // Runs outside a delivery, so the queue begins new answers and starts each request again.
  const recalculate = async () => {
    for (const evaluation of evaluations) dirty.add(evaluation)
    calculateDirty()
    await queue.run(() => log.push('done'))
  }
  return { log, values, recalculate }
}

test("Results and failures of a batch arrive in one recalculation and don't start the calls again", async () => {
  const five = vi.fn(async () => 5)
  const failing = vi.fn(async () => Promise.reject(new Error('no answer')))
  const { log, values, recalculate } = formulasWithCalls(
    call => call(five),
    call => call(failing),
  )
  await recalculate()
  expect([values, log]).toEqual([
    [5, '#VALUE!'],
    ['recalculated', 'drawn', 'done'],
  ])
  expect([five, failing].map(start => start.mock.calls.length)).toEqual([1, 1])
  await recalculate()
  expect(five).toHaveBeenCalledTimes(2)
})

// The first delivery puts 5 at call index 0. The recalculation then reaches `second` at index 1,
// which fills a new batch before `run` checks for one, so "done" is logged only once.
test('A result that leads to another call starts a second batch before the end', async () => {
  const second = vi.fn(async () => 7)
  const first = vi.fn(async () => 5)
  const { log, values, recalculate } = formulasWithCalls(call => {
    const result = call(first)
    // Relies on `errorValue` returning the same object each time. Otherwise `second` would start
    // in the first calculation.
    return result === errorValue('getdata') ? result : call(second)
  })
  await recalculate()
  expect([values, log]).toEqual([[7], ['recalculated', 'drawn', 'recalculated', 'drawn', 'done']])
  expect([first, second].map(start => start.mock.calls.length)).toEqual([1, 1])
})

test('A slow request delays the others by 30 seconds at most, and its result is still accepted later', async () => {
  vi.useFakeTimers()
  let answer = (_value: number) => {}
  const slow = vi.fn(async () => new Promise(resolve => (answer = resolve)))
  const { log, values, recalculate } = formulasWithCalls(
    call => call(async () => 5),
    call => call(slow),
  )
  // Not awaited yet, because the queue's timer fires only when the fake clock is advanced.
  const finished = recalculate()
  await vi.advanceTimersByTimeAsync(30_000)
  await finished
  expect([values, log]).toEqual([
    [5, '#GETTING_DATA'],
    ['recalculated', 'drawn', 'done'],
  ])
  // The late result is delivered outside `run`, so the log ends with "drawn" and not with another
  // "done".
  answer(9)
  await vi.runAllTimersAsync()
  expect([values, log.at(-1)]).toEqual([[5, 9], 'drawn'])
  expect(slow).toHaveBeenCalledTimes(1)
})
