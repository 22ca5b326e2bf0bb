import './lists'
import './tags'
import './log'
import './subscriptions'
