/*
 * Offers a page from which the user inserts an empty equation or a ready-made structure.
 * `NewEquationRow` opens the page and passes its own properties on. A tap there closes the panel
 * for adding, has the editor insert the linear text and then asks for the keyboard, so that the
 * user can go on typing.
 */
import type { EquationCommands } from '../../../../../../engine/common/editor/equation-commands'
import { type FindTextInput, showKeyboardAfterPanel } from '../../main/soft-keyboard'
import { useServices } from '../../services/services-context'
import { Page, usePages } from '../../ui/pages'
import { Row, Rows } from '../../ui/rows'

interface NewEquation {
  readonly title: string
  /** Characters with which the user can type this into an equation. */
  readonly typed?: string
  /** Equation in the linear format, with empty brackets for the parts to fill in. */
  readonly text: string
}

const structures: readonly NewEquation[] = [
  { title: 'textFraction', typed: 'a/b', text: '()/()' },
  { title: 'textPower', typed: 'x^2', text: '〖〗^()' },
  { title: 'textIndex', typed: 'x_1', text: '〖〗_()' },
  { title: 'textSquareRoot', typed: '\\sqrt x', text: '√()' },
  { title: 'textRoot', typed: '\\sqrt(3&x)', text: '√(&)' },
  { title: 'textSum', typed: '\\sum_1^n', text: '∑_()^()▒' },
  { title: 'textIntegral', typed: '\\int_0^1', text: '∫_()^()▒' },
  { title: 'textBrackets', typed: '(x)', text: '()' },
  { title: 'textFunction', typed: 'sin x', text: 'sin\u2061' },
  { title: 'textLimit', typed: 'lim_(x->0)', text: 'lim_()\u2061' },
  { title: 'textAccent', typed: 'x\\hat', text: '〖〗\u0302' },
  { title: 'textMatrix', typed: '\\matrix(a&b@c&d)', text: '(■(&@&))' },
  { title: 'textSystem', typed: '{\\eqarray(a@b)\\close', text: '{█()┤' },
]

interface NewEquationProps {
  /** Returns the command object, or undefined if it doesn't exist yet. */
  readonly editor: () => EquationCommands | undefined
  /**
   * Passed on to `showKeyboardAfterPanel`, which needs it once the panel has been closed.
   */
  readonly textInput: FindTextInput
  readonly isDisabled?: boolean
}

/** Row that opens the page with equations to insert. */
export function NewEquationRow(props: NewEquationProps) {
  const { translation } = useServices()
  const pages = usePages()
  // The page gets the properties as they are at the moment of the tap. Because `editor` is a
  // function, the command object is still looked up only on insertion.
  const open = () => pages.open(<NewEquationPage {...props} />)
  return (
    <Row
      title={translation.t('Equations.textEquation')}
      icon="equation"
      opensPage
      isDisabled={props.isDisabled}
      onClick={open}
    />
  )
}

function NewEquationPage({ editor, textInput }: NewEquationProps) {
  const { translation, mainPanels } = useServices()
  const text = (name: string) => translation.t(`Equations.${name}`)
  // The panel is told to close first. `zyl_addEquation` then runs as an argument, before
  // `showKeyboardAfterPanel` is entered, and its result is handed over. Without a command object
  // nothing is inserted and undefined is passed on.
  const insert = (linearText: string) => {
    mainPanels.closeOptions('add')
    void showKeyboardAfterPanel(textInput, editor()?.zyl_addEquation(linearText))
  }
  return (
    <Page title={text('textEquation')}>
      <Rows>
        <Row title={text('textNewEquation')} onClick={() => insert('')} />
      </Rows>
      <Rows title={text('textParts')}>
        {structures.map(structure => (
          <Row
            key={structure.title}
            title={text(structure.title)}
            value={structure.typed}
            onClick={() => insert(structure.text)}
          />
        ))}
      </Rows>
    </Page>
  )
}
