import chineseTexts from './locale/zh-CN/viewer.ftl?raw'
import { components } from './pdf-library'

/**
 * Returns the texts of the library's components in the language of the page. The library contains only the English
 * ones, and fetches others from addresses that a link in the page lists. Here these addresses refer to data in memory,
 * which also works for pages opened from disk.
 */
export function createComponentTexts(): InstanceType<typeof components.GenericL10n> {
  if (document.documentElement.lang !== 'zh-CN') return new components.GenericL10n(undefined)
  const addressOf = (text: string) => URL.createObjectURL(new Blob([text]))
  const link = document.createElement('link')
  link.type = 'application/l10n'
  link.href = addressOf(JSON.stringify({ 'zh-cn': addressOf(chineseTexts) }))
  document.head.append(link)
  return new components.GenericL10n('zh-CN')
}
