import { isRecord, textMember } from '../../common/base/read-member'
import { embeddedObjectMethods } from '../../common/editor/embedded-object-methods'
import type { PluginMethods } from '../../common/editor/plugin-commands'
import { getAddinFields, updateAddinFields } from '../document/fields/addin-fields'
import { drawingsOf } from '../drawings/drawings-manager'
import type { WordEditor } from './word-editor'

const ofObjects = embeddedObjectMethods<WordEditor>(({ document }) => drawingsOf(document))

/** Methods that plugins can call in text documents. */
export const pluginMethods: PluginMethods<WordEditor> = {
  queries: {
    ...ofObjects.queries,
    getAddinFields: ({ document }) => getAddinFields(document),
  },
  edits: {
    ...ofObjects.edits,
    /** Updates fields of plugins. Each record has the `id` of a field, and a new `value`, a new `content` or both. */
    updateAddinFields({ document }, records) {
      const fields = (Array.isArray(records) ? records : []).filter(isRecord).map(record => ({
        id: textMember(record, 'id') ?? '',
        value: textMember(record, 'value') ?? '',
        content: textMember(record, 'content') ?? '',
      }))
      return updateAddinFields(document, fields)
    },
  },
}
