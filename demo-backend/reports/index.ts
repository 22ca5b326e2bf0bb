import './customers'
