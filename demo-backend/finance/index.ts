import './payments'
import './lists'
import './rebates'
import './receipts'
