// Results that worksheet functions get later, such as those of functions that a plugin provides.

import { errorValue } from '../error-value'
import type { ParsedFormula } from '../formula-owner'
import type { Operand } from '../operand-types'

/** The calculation of a formula for one of its cells, by the distance from the cell that its text is written for. */
export interface Evaluation {
  readonly formula: ParsedFormula
  readonly rows: number
  readonly columns: number
}

/** What came of the calls that one calculation of a formula made, by their order. */
interface Answers {
  /** What each call asked for. */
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

/** What the queue asks of the workbook that it belongs to. */
interface AsyncResultHost {
  /** The running calculation was given up, and will be repeated with other values. */
  isGivenUp(): boolean
  markEvaluationDirty(evaluation: Evaluation): void
  recalculate(): void
  redraw(): void
}

/** A request that takes longer, in milliseconds, does not hold back the others. */
const patience = 30_000

export class AsyncResultQueue {
  private readonly host: AsyncResultHost
  private batch: WaitingCall[] = []
  /** By formula and cell. */
  private readonly answers = new Map<ParsedFormula, Map<string, Answers>>()
  private current: { readonly evaluation: Evaluation; answers?: Answers; callCount: number } | undefined
  /** The recalculation that runs was started to deliver results. */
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

  /** Calls that are made while `calculate` runs belong to the evaluation. Evaluations nest. */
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
   * For functions whose result comes later: the result when it is there, or else the error "#GETTING_DATA" while the
   * request runs. `start` makes the request, once for each time that the formula is calculated; `key` names what it asks for,
   * arguments included: another request needs another result.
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
    // A request that fails at once is a rejected one too.
    const result = new Promise(resolve => resolve(start())).then(convert).catch(() => errorValue('value'))
    this.batch.push({ evaluation: current.evaluation, answers, index, key, result })
    return errorValue('getdata')
  }

  /** Waits for the requests of the last recalculation, and for those that their results lead to; then calls back. */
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

  /** Undefined when it takes too long: the result is delivered by itself then. */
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
    // Whoever calculated the formula again meanwhile has no use for the old answers.
    const wanted = outcomes.filter(({ call }) => this.findAnswers(call.evaluation) === call.answers)
    const arrived = wanted.filter(({ result }) => result !== undefined)
    for (const { call, result } of wanted) {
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
