import './invoices'
import './payments'
import './rebates'
import './receipts'
