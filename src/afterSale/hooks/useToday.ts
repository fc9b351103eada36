import dayjs from 'dayjs';
import { useEffect, useState } from 'react';
import { onAppActiveChange } from '@/core/desktop';
import { MINUTE_MS } from '@/core/durations';
import { useTerminal } from '@/core/terminal';
import { dayKeyOf } from '../rules/days';

/** Some moment of the present day. It changes just after midnight, or on waking if the machine slept through that. */
export function useToday(): Date {
  const { now } = useTerminal();
  const [today, setToday] = useState(now);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    function look() {
      const time = now();
      setToday((shown) => (dayKeyOf(shown) === dayKeyOf(time) ? shown : time));
      clearTimeout(timer);
      const untilTomorrow = dayjs(time).add(1, 'day').startOf('day').add(1, 'second').diff(time);
      // A timer knows nothing of a clock that is set, nor of a sleep that left the window in front.
      timer = setTimeout(look, Math.min(untilTomorrow, MINUTE_MS));
    }
    look();
    const stopListening = onAppActiveChange(look);
    return () => {
      clearTimeout(timer);
      stopListening();
    };
  }, [now]);
  return today;
}
