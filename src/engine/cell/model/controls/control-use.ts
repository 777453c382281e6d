import { runObjectsCommand } from '../../../common/drawing/control/command-protocol'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { Range } from '../range/range'
import { ControlAction } from './control-dfh'
import type { CFormControlShape } from './control-shape'

/** Tells whether the user may change the cell: at once, or later, when he has to be asked for a password. */
type AskForCell = (controller: GraphicObjectsController, cell: Range, then: (isAllowed: boolean) => void) => void

let askForCell: AskForCell = (_controller, _cell, then) => then(true)

/** For the view of sheets, which knows the rights of the user. */
export function registerCellRights(ask: AskForCell): void {
  askForCell = ask
}

/** What one press, or one choice, changes in a control and its cell: together that is one step of undo. */
export class ControlUse {
  readonly controller: GraphicObjectsController
  readonly control: CFormControlShape
  readonly isFinger: boolean
  private rights: 'unknown' | 'asked' | 'granted' | 'refused' = 'unknown'
  /** The last change that was wanted before the answer. */
  private waiting: (() => void) | undefined = undefined

  constructor(controller: GraphicObjectsController, control: CFormControlShape, isFinger: boolean) {
    this.controller = controller
    this.control = control
    this.isFinger = isFinger
  }

  /** Answers false when the change has to wait, or may not be made. `cell`: the one that it writes into. */
  change(step: () => void, cell: Range | undefined = this.control.cells.find('fmlaLink')): boolean {
    if (this.rights === 'unknown') this.ask(cell)
    if (this.rights === 'granted') return this.run(step)
    if (this.rights === 'asked') this.waiting = step
    return false
  }

  /** The same for what no cell follows. */
  changeOwn(step: () => void): boolean {
    return this.run(step)
  }

  private ask(cell: Range | undefined): void {
    if (!cell) return void (this.rights = 'granted')
    this.rights = 'asked'
    askForCell(this.controller, cell, isAllowed => {
      this.rights = isAllowed ? 'granted' : 'refused'
      const { waiting } = this
      if (isAllowed && waiting && this.control.sheet) this.run(waiting)
    })
  }

  private run(step: () => void): boolean {
    const { controller, control } = this
    const { history } = control.sheet?.workbook ?? {}
    if (!history) return false
    const { heldStep } = history
    history.heldStep ??= this
    try {
      const options = { description: ControlAction.ChangeValue, keepsScreens: true }
      return runObjectsCommand(controller, step, [control], options) === true
    } finally {
      history.heldStep = heldStep
    }
  }
}
