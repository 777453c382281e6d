// Results that worksheet functions get asynchronously, for example from a plugin.

import { errorValue } from '../error-value'
import type { ParsedFormula } from '../formula-owner'
import type { Operand } from '../operand-types'

/**
 * The calculation of a formula for one of its cells. `rows` and `columns` are the distance from the cell for which the
 * text of the formula is written.
 */
export interface Evaluation {
  readonly formula: ParsedFormula
  readonly rows: number
  readonly columns: number
}

/** Results of the asynchronous calls during one calculation of a formula, in the order of the calls. */
interface Answers {
  /** The request of each call. */
  readonly keys: string[]
  readonly results: (Operand | undefined)[]
  waitingCount: number
}

interface WaitingCall {
  readonly evaluation: Evaluation
  readonly answers: Answers
  readonly index: number
  readonly key: string
  readonly result: Promise<Operand>
}

/** Functions of the workbook that the queue needs. */
interface AsyncResultHost {
  /** Whether the current calculation was given up and will be repeated with different values. */
  isGivenUp(): boolean
  markEvaluationDirty(evaluation: Evaluation): void
  recalculate(): void
  redraw(): void
}

/** Time in milliseconds after which a request no longer delays the others. */
const patience = 30_000

export class AsyncResultQueue {
  private readonly host: AsyncResultHost
  private batch: WaitingCall[] = []
  /** Results by formula and cell. */
  private readonly answers = new Map<ParsedFormula, Map<string, Answers>>()
  private current: { readonly evaluation: Evaluation; answers?: Answers; callCount: number } | undefined
  /** Whether the current recalculation was started to deliver results. */
  private isDelivering = false
  private isWaiting = false

  constructor(host: AsyncResultHost) {
    this.host = host
  }

  get isRunning(): boolean {
    return this.isWaiting
  }

  get hasBatch(): boolean {
    return this.batch.length > 0
  }

  /** Runs a calculation. Calls that are made meanwhile belong to `evaluation`. Evaluations can be nested. */
  runEvaluation<Result>(evaluation: Evaluation, calculate: () => Result): Result {
    const outer = this.current
    this.current = { evaluation, callCount: 0 }
    try {
      const result = calculate()
      const { answers } = this.current
      if (answers && this.host.isGivenUp()) this.batch = this.batch.filter(call => call.answers !== answers)
      return result
    } finally {
      this.current = outer
    }
  }

  /**
   * Returns the result of an asynchronous call, or the error "#GETTING_DATA" while the request is running. `start`
   * makes the request, once for each calculation of the formula. `key` identifies the request including its arguments,
   * so that a changed request isn't answered with an old result.
   */
  request(key: string, start: () => Promise<unknown>, convert: (value: unknown) => Operand): Operand {
    const { current } = this
    if (!current || this.host.isGivenUp()) return errorValue('getdata')
    const answers = (current.answers ??= this.beginAnswers(current.evaluation))
    const index = current.callCount++
    const known = answers.results[index]
    if (known && answers.keys[index] === key) return known
    answers.keys[index] = key
    answers.results[index] = undefined
    answers.waitingCount++
    // If `start` throws an error, this counts as a rejected request.
    const result = new Promise(resolve => resolve(start())).then(convert).catch(() => errorValue('value'))
    this.batch.push({ evaluation: current.evaluation, answers, index, key, result })
    return errorValue('getdata')
  }

  /**
   * Waits for the requests of the last recalculation, and for further ones that their results cause. Then calls `done`.
   * Does nothing if there are no requests or the queue is already waiting.
   */
  async run(done: () => void): Promise<void> {
    if (this.isWaiting || !this.hasBatch) return
    this.isWaiting = true
    try {
      while (this.hasBatch) {
        const { batch } = this
        this.batch = []
        const results = await Promise.all(batch.map(call => this.waitFor(call)))
        this.deliver(batch.map((call, i) => ({ call, result: results[i] })))
      }
    } finally {
      this.isWaiting = false
    }
    done()
  }

  /** Returns the result of a call, or undefined if it takes too long. A late result is delivered separately. */
  private async waitFor(call: WaitingCall): Promise<Operand | undefined> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const lateness = new Promise<undefined>(resolve => {
      timer = setTimeout(() => {
        resolve(undefined)
        void call.result.then(result => this.deliver([{ call, result }]))
      }, patience)
    })
    const result = await Promise.race([call.result, lateness])
    clearTimeout(timer)
    return result
  }

  private deliver(outcomes: readonly { readonly call: WaitingCall; readonly result: Operand | undefined }[]): void {
    // Results are no longer needed if the formula was calculated again in the meantime.
    const neededOutcomes = outcomes.filter(({ call }) => this.findAnswers(call.evaluation) === call.answers)
    const arrived = neededOutcomes.filter(({ result }) => result !== undefined)
    for (const { call, result } of neededOutcomes) {
      const { answers, index, key } = call
      if (answers.keys[index] === key) answers.results[index] = result ?? errorValue('getdata')
    }
    if (arrived.length === 0) return
    for (const { call } of arrived) {
      call.answers.waitingCount--
      this.host.markEvaluationDirty(call.evaluation)
    }
    this.isDelivering = true
    try {
      this.host.recalculate()
    } finally {
      this.isDelivering = false
      for (const { call } of arrived) if (call.answers.waitingCount === 0) this.dropAnswers(call.evaluation)
    }
    this.host.redraw()
  }

  private beginAnswers(evaluation: Evaluation): Answers {
    const known = this.isDelivering ? this.findAnswers(evaluation) : undefined
    if (known) return known
    const answers = { keys: [], results: [], waitingCount: 0 }
    const cells = this.answers.get(evaluation.formula) ?? new Map<string, Answers>()
    this.answers.set(evaluation.formula, cells.set(cellKey(evaluation), answers))
    return answers
  }

  private findAnswers(evaluation: Evaluation): Answers | undefined {
    return this.answers.get(evaluation.formula)?.get(cellKey(evaluation))
  }

  private dropAnswers(evaluation: Evaluation): void {
    const cells = this.answers.get(evaluation.formula)
    cells?.delete(cellKey(evaluation))
    if (cells?.size === 0) this.answers.delete(evaluation.formula)
  }
}

function cellKey({ rows, columns }: Evaluation): string {
  return `${rows},${columns}`
}
