import type { CBlockContainer } from '../../word/blocks/block-container'
import type { EquationFormat } from '../../word/math/equation-tools'
import type { CMathInsertItem } from '../../word/math/math-insert-item'
import type { MathJustification } from '../../word/math/math-kinds'
import { equationTools } from '../../word/math/math-seams'
import type { MathObjectInfo } from '../../word/math/objects/menu-values'
import { mathInput, MathInputFormat } from '../../word/math/text-forms/math-input-format'
import { loadEquations } from '../binary/math/equation-forms'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Commands for equations, which are the same in all editors. */
export interface EquationCommands {
  /**
   * Inserts an equation at the cursor, or an object into the equation there. A string is read in the linear format, in
   * which "a/b" is a fraction. Loads the code for equations first.
   */
  zyl_addEquation(item: CMathInsertItem | string): Promise<void> | undefined
  /** Returns the format of the equation at the cursor, or undefined if there is none. */
  zyl_getEquation(): EquationFormat | undefined
  /** Sets the values of the innermost object around the cursor that has values of this kind. */
  zyl_setEquationValue(value: MathObjectInfo): void
  zyl_setEquationAlignment(justification: MathJustification): void
  /** Sets whether the equation is part of a line of text or on its own line. */
  zyl_setEquationInline(isInline: boolean): void
  /**
   * Converts the equation at the cursor to text in one line, or back. If something is selected, converts the selected
   * part of the equation or all equations in the selected paragraphs.
   */
  zyl_convertEquations(toLinear: boolean): void
  /**
   * Changes the size or the line break of the argument with the cursor. `actions` is a sum of `ArgumentAction` values.
   */
  zyl_changeEquationArgument(actions: number): void
  /** Sets the format in which equations are typed from now on, which can't be MathML. */
  zyl_setEquationFormat(format: MathInputFormat): void
}

interface EquationHost<Editor> {
  /** Returns the text with the cursor, or undefined if no text is being edited. */
  textOf(editor: Editor): CBlockContainer | undefined
  /**
   * Changes the text with the cursor as one undo step. If `isNew` is true and there is no such text, one is created for
   * the equation.
   */
  change(editor: Editor, step: (text: CBlockContainer) => void, isNew?: boolean): void
}

export function registerEquationCommands<Editor extends EditorBase>(
  editorClass: { readonly prototype: Editor },
  { textOf, change }: EquationHost<Editor>,
): void {
  registerCommands(editorClass, 'none', {
    zyl_getEquation(editor: Editor): EquationFormat | undefined {
      const text = textOf(editor)
      return text && equationTools()?.describe(text)
    },

    zyl_setEquationFormat(_editor: Editor, format: MathInputFormat): void {
      if (format === MathInputFormat.Unicode || format === MathInputFormat.LaTeX) mathInput.format = format
    },
  })
  registerCommands(editorClass, 'edit', {
    async zyl_addEquation(editor: Editor, item: CMathInsertItem | string): Promise<void> {
      await loadEquations()
      change(editor, text => equationTools()?.insert(text, item), true)
    },

    zyl_setEquationValue(editor: Editor, value: MathObjectInfo): void {
      change(editor, text => equationTools()?.setValue(text, value))
    },

    zyl_setEquationAlignment(editor: Editor, justification: MathJustification): void {
      change(editor, text => equationTools()?.setJustification(text, justification))
    },

    zyl_setEquationInline(editor: Editor, isInline: boolean): void {
      change(editor, text => equationTools()?.setInline(text, isInline))
    },

    zyl_changeEquationArgument(editor: Editor, actions: number): void {
      change(editor, text => equationTools()?.changeArgument(text, actions))
    },

    zyl_convertEquations(editor: Editor, toLinear: boolean): void {
      change(editor, text => equationTools()?.convert(text, toLinear))
    },
  })
}
