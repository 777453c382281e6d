import { runObjectsCommand } from '../../../common/drawing/control/commands/command-protocol'
import type { GraphicObjectsController } from '../../../common/drawing/control/controller'
import type { Range } from '../range/range'
import { ControlAction } from './control-dfh'
import type { CFormControlShape } from './control-shape'

/**
 * Checks whether the user may change the cell and calls `then` with the result, which can be later if a password is
 * needed.
 */
type AskForCell = (controller: GraphicObjectsController, cell: Range, then: (isAllowed: boolean) => void) => void

let askForCell: AskForCell = (_controller, _cell, then) => then(true)

/** Sets the function that checks the user's rights. Called by the view of sheets, which knows them. */
export function registerCellRights(ask: AskForCell): void {
  askForCell = ask
}

/**
 * A press on a control, or a choice in its list. All changes that it makes to the control and its linked cell are one
 * undo step.
 */
export class ControlUse {
  readonly controller: GraphicObjectsController
  readonly control: CFormControlShape
  readonly isFinger: boolean
  private rights: 'unknown' | 'asked' | 'granted' | 'refused' = 'unknown'
  /** Last change that waits until the user's rights are known, or undefined. */
  private waiting: (() => void) | undefined = undefined

  constructor(controller: GraphicObjectsController, control: CFormControlShape, isFinger: boolean) {
    this.controller = controller
    this.control = control
    this.isFinger = isFinger
  }

  /**
   * Runs `step` if the user may change `cell`, to which the control writes its value. Returns false if the change has
   * to wait or is not allowed.
   */
  change(step: () => void, cell: Range | undefined = this.control.cells.find('fmlaLink')): boolean {
    if (this.rights === 'unknown') this.ask(cell)
    if (this.rights === 'granted') return this.run(step)
    if (this.rights === 'asked') this.waiting = step
    return false
  }

  /** Runs a change that affects no cell, and returns whether it was made. */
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
    const { sheet } = control
    if (!sheet) return false
    const { history } = sheet.workbook
    const { heldStep } = history
    history.heldStep ??= this
    try {
      const options = { description: ControlAction.ChangeValue, keepsScreens: true }
      const change = (): void => {
        step()
        // The linked cell can be on another sheet.
        history.setPointUndoSheet(sheet.id)
      }
      return runObjectsCommand(controller, change, [control], options) === true
    } finally {
      history.heldStep = heldStep
    }
  }
}
