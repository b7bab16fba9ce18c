import './styles/tokens.css'
import './styles/base.css'
import { openApp } from './app'
import { startPhone } from './phone'

await startPhone()
await openApp()
