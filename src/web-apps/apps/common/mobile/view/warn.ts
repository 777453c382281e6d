import type { ApplicationServices } from '../services/application-services'

/** Tells the user why something can't be done. Resolves when the user has closed the message. */
export function warn(
  { dialogs, translation }: Pick<ApplicationServices, 'dialogs' | 'translation'>,
  text: string,
): Promise<void> {
  return dialogs.alert({ title: translation.t('Main.notcriticalErrorTitle'), text }, translation.t('Main.textOk'))
}
