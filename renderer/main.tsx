/*
 * Starts the application in the `root` element, once button protection is set up.
 */
import './styles';
import { keepScansOffButtons } from '@/components/keypads';
import { startUp } from '@/root/startUp';

keepScansOffButtons();
const container = document.getElementById('root');
if (container) void startUp(container);
