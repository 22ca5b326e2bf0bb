import { t } from '../../i18n'

/** Quick choices for a day in the past: `<DateField :shortcuts="recentDays()" />`. */
export const recentDays = () => [
  { text: t('今天'), value: () => new Date() },
  { text: t('昨天'), value: () => new Date(Date.now() - 86_400_000) },
  { text: t('一周前'), value: () => new Date(Date.now() - 604_800_000) },
]
