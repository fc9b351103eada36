import './styles';
import { createRoot } from 'react-dom/client';
import { APP_INFO, APP_NAME } from '@/core/desktop';

const root = document.getElementById('root');
if (root) createRoot(root).render(<p>{`${APP_NAME} ${APP_INFO.version}`}</p>);
