import { restartRandom } from './random'
import { seedOrganisation } from './seed/organisation'
import { seedTerms } from './seed/terms'
import { seedWechat } from './seed/wechat'
import { seedCustomers } from './seed/customers'
import { seedProducts } from './seed/products'
import { seedSuppliers } from './seed/suppliers'
import { seedFlow } from './seed/flow'
import { seedAssortment } from './seed/assortment'
import { seedMail } from './seed/mail'
import { seedMessaging } from './seed/messaging'
import { seedDevletters } from './seed/devletters'
import { seedProspecting } from './seed/prospecting'
import { seedCustoms } from './seed/customs'
import { seedSales } from './seed/sales'
import { seedPurchasing } from './seed/purchasing'
import { seedShipping } from './seed/shipping'
import { seedGoods } from './seed/goods'
import { seedFinance } from './seed/finance'
import { seedWorkbench } from './seed/workbench'
import { seedSalaries } from './seed/receipts'
import { seedSettings } from './seed/settings'
import { seedReports } from './seed/reports'
import { seedPastShipments } from './seed/pastShipments'

/** The example records of an exporting company. Each area refers to records of the areas above it. */
const areas = [
  seedOrganisation,
  seedTerms,
  seedWechat,
  seedProducts,
  seedSuppliers,
  seedCustomers,
  seedFlow,
  seedAssortment,
  seedMail,
  seedMessaging,
  seedDevletters,
  seedProspecting,
  seedCustoms,
  seedSales,
  seedPurchasing,
  seedShipping,
  seedGoods,
  seedFinance,
  seedWorkbench,
  seedSalaries,
  seedSettings,
  seedReports,
  seedPastShipments,
]

export function seed() {
  for (const seedArea of areas) {
    // Each area has random numbers of its own: another record in one area changes nothing in the others.
    restartRandom()
    seedArea()
  }
}
