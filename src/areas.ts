import type { Area } from '@/foundation/app/area'
import { customers } from '@/customers/area'
import { mail } from '@/mail/area'
import { messaging } from '@/messaging/area'
import { devletters } from '@/devletters/area'
import { prospecting } from '@/prospecting/area'
import { customs } from '@/customs/area'
import { products } from '@/products/area'
import { sales } from '@/sales/area'
import { purchasing } from '@/purchasing/area'
import { shipping } from '@/shipping/area'
import { finance } from '@/finance/area'
import { workbench } from '@/workbench/area'
import { reports } from '@/reports/area'
import { settings } from '@/settings/area'

/** All parts of the client besides the foundation. */
export const areas: Area[] = [
  workbench,
  customers,
  mail,
  messaging,
  devletters,
  prospecting,
  customs,
  products,
  sales,
  purchasing,
  shipping,
  finance,
  reports,
  settings,
]
