Console.WriteLine("The window comes with the next commit.");
