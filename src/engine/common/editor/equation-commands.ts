import type { CBlockContainer } from '../../word/blocks/block-container'
import type { EquationFormat } from '../../word/math/equation-tools'
import type { CMathInsertItem } from '../../word/math/math-insert-item'
import type { MathJustification } from '../../word/math/math-kinds'
import { equationTools } from '../../word/math/math-seams'
import type { MathObjectInfo } from '../../word/math/objects/menu-values'
import { mathInput, type MathInputFormat } from '../../word/math/text-forms/math-input-format'
import { loadEquations } from '../binary/math/equation-forms'
import { registerCommands } from './command-table'
import type { EditorBase } from './editor-base'

/** Equations, which are the same in all editors. */
export interface EquationCommands {
  /**
   * Puts an equation where the cursor stands, or an object into the equation there. Text is read in the linear format: "a/b" is a
   * fraction. Fetches what equations need first.
   */
  zyl_addEquation(item: CMathInsertItem | string): Promise<void> | undefined
  /** Undefined when the cursor stands in none. */
  zyl_getEquation(): EquationFormat | undefined
  /** Changes the innermost object around the cursor that has such values. */
  zyl_setEquationValue(value: MathObjectInfo): void
  zyl_setEquationAlignment(justification: MathJustification): void
  /** In a line of text, or in a line of its own. */
  zyl_setEquationInline(isInline: boolean): void
  /**
   * The equation with the cursor becomes text in one line, or is built up from that. So does what is selected in it, or all
   * equations of the selected paragraphs.
   */
  zyl_convertEquations(toLinear: boolean): void
  /** How equations are typed from now on. */
  zyl_setEquationFormat(format: MathInputFormat): void
}

interface EquationHost<Editor> {
  /** The text with the cursor; undefined where none is edited. */
  textOf(editor: Editor): CBlockContainer | undefined
  /** Changes the text with the cursor as one undo step. `isNew`: where there is none, one is made for the equation. */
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
      mathInput.format = format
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

    zyl_convertEquations(editor: Editor, toLinear: boolean): void {
      change(editor, text => equationTools()?.convert(text, toLinear))
    },
  })
}
