import './lists'
import './rebates'
import './receipts'
