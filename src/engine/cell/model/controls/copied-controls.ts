/** Makes form controls on a copied sheet refer to the cells of the copy. */
import { referenceOnCopy } from '../../formula/changes/reference-on-copy'
// Copies the drawings, so it must be imported first.
import '../drawings/drawings-with-sheets'
import { registerSheetPart } from '../sheet-parts'
import { controlFields, isFormControl } from './control-fields'
import { referenceFields } from './control-references'

registerSheetPart({
  copyRecorded(source, target) {
    for (const control of target.drawings.list.filter(isFormControl)) {
      for (const field of referenceFields) {
        const text = control.formProps[field]
        if (text) controlFields[field].set(control, referenceOnCopy(text, source, target))
      }
    }
  },
})
